import { join } from "node:path";
import type { Expo, ExpoPushErrorReceipt } from "expo-server-sdk";
import { z } from "zod";
import type { AgentAttentionReason } from "../../src/protocol/agent-records.ts";
import { attentionWords } from "../../src/protocol/attention-words.ts";
import type { Agents } from "./agents/agents.ts";
import { JsonFile } from "./json-file.ts";

const day = 24 * 60 * 60_000;
/** In milliseconds. A phone sends its token with every connection: one that no longer does has gone. */
const lifetime = 30 * day;
/** Of what becomes of a notification the service says no more after that. */
const receiptLifetime = day;

const TokenFileSchema = z.array(z.object({ token: z.string().min(1), seenAt: z.number() }));

/** Where a tap leads. */
type NotificationData = Record<"serverId" | "workspaceId" | "agentId", string> & { reason: AgentAttentionReason };

/** Of a notification that is on its way. */
interface Ticket {
  token: string;
  sentAt: number;
}

/**
 * Tells phones whose app is closed that an agent needs its person. The service between them can read all that it carries:
 * so that is what has happened, and where, in words that are always the same.
 */
export class PushNotifications {
  readonly #file: JsonFile<typeof TokenFileSchema>;
  /** When each phone's token has last been heard, in milliseconds. */
  readonly #tokens: Map<string, number>;
  readonly #tickets = new Map<string, Ticket>();
  #service: Promise<Expo> | undefined;

  static async open(home: string, agents: Agents, serverId: string): Promise<PushNotifications> {
    const file = new JsonFile(join(home, "push-tokens.json"), TokenFileSchema);
    const push = new PushNotifications(file, (await file.readIfSound()) ?? []);
    agents.news.add((news) => {
      if (news.kind !== "event" || news.event.type !== "attention_required" || !news.event.shouldNotify) return;
      const { agentId } = news;
      const workspaceId = agents.get(agentId).snapshot.workspaceId;
      if (!workspaceId) return; // A tap would lead nowhere.
      push
        .#send({ serverId, workspaceId, agentId, reason: news.event.reason })
        .catch((error: unknown) => console.warn("[Push]", error));
    });
    return push;
  }

  private constructor(file: JsonFile<typeof TokenFileSchema>, known: z.infer<typeof TokenFileSchema>) {
    this.#file = file;
    this.#tokens = new Map(known.map(({ token, seenAt }) => [token, seenAt]));
  }

  /** Resolves when the disk has it. */
  async add(token: string): Promise<void> {
    this.#tokens.set(token, Date.now());
    await this.#save();
  }

  async remove(token: string): Promise<void> {
    if (this.#tokens.delete(token)) await this.#save();
  }

  /** Who can't be told finds everything in the app. */
  async #send(data: NotificationData): Promise<void> {
    this.#forgetOld();
    if (this.#tokens.size === 0) return;
    // Few hosts know a phone, and the others need not load this.
    this.#service ??= import("expo-server-sdk").then(({ Expo: Service }) => new Service());
    const service = await this.#service;
    const earlier = [...this.#tickets.keys()];
    // One by one: the service refuses a whole list when one of its tokens belongs to another app.
    const sending = [...this.#tokens.keys()].map((token) => this.#tell(service, token, data));
    for (const outcome of await Promise.allSettled([this.#hearOf(service, earlier), ...sending])) {
      if (outcome.status === "rejected") console.warn("[Push] A phone could not be told", outcome.reason);
    }
  }

  async #tell(service: Expo, token: string, data: NotificationData): Promise<void> {
    const message = { to: token, ...attentionWords[data.reason], data, sound: "default", channelId: "default" };
    const [ticket] = await service.sendPushNotificationsAsync([{ ...message, priority: "high" }]);
    if (ticket?.status === "ok") this.#tickets.set(ticket.id, { token, sentAt: Date.now() });
    else await this.#hearFailure(token, ticket);
  }

  /** What has become of a notification is known only later, so that this is asked along with the next one. */
  async #hearOf(service: Expo, ids: string[]): Promise<void> {
    if (ids.length === 0) return;
    for (const some of service.chunkPushNotificationReceiptIds(ids)) {
      for (const [id, receipt] of Object.entries(await service.getPushNotificationReceiptsAsync(some))) {
        const { token } = this.#tickets.get(id) ?? {};
        this.#tickets.delete(id);
        if (token && receipt.status === "error") await this.#hearFailure(token, receipt);
      }
    }
  }

  async #hearFailure(token: string, failure: ExpoPushErrorReceipt | undefined): Promise<void> {
    if (failure?.details?.error === "DeviceNotRegistered") await this.remove(token);
    else console.warn(`[Push] A phone could not be told: ${failure?.message}`);
  }

  #forgetOld(): void {
    const now = Date.now();
    for (const [token, seenAt] of this.#tokens) if (now - seenAt > lifetime) this.#tokens.delete(token);
    for (const [id, { sentAt }] of this.#tickets) if (now - sentAt > receiptLifetime) this.#tickets.delete(id);
  }

  #save(): Promise<void> {
    return this.#file.write([...this.#tokens].map(([token, seenAt]) => ({ token, seenAt })));
  }
}

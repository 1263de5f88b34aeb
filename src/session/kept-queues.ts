import { dequal } from "dequal";
import { z } from "zod";
import { createSerialQueue } from "@/base/serial-queue";
import type { KeyValueStore } from "@/base/key-value-store";
import { keyValueStore } from "@/device/key-value-store";
import { subscribeStoredByOtherTabs } from "@/device/other-tabs";
import { ComposerAttachmentSchema } from "./composer-attachment.ts";
import { flushDraftPersistStorage } from "./drafts/draft-store.ts";
import { preserveMapIdentity } from "./preserve-identity.ts";
import { flushReviewDrafts } from "./reviews/review-draft-store.ts";
import type { QueuedComposerMessage, SessionState } from "./session-state.ts";
import { sessionStore, type SessionStore } from "./session-store.ts";

const QUEUES_KEY = "@ruvak:queued-messages";

type Queues = SessionState["queuedMessages"];
type Stored = ReadonlyMap<string, Queues>;

/** What this version cannot read of a message costs the others nothing, and of an attachment not the text beside it. */
const readable = <Schema extends z.ZodType>(schema: Schema) =>
  z.array(z.unknown()).transform((list) =>
    list.flatMap((entry): z.infer<Schema>[] => {
      const { success, data } = schema.safeParse(entry);
      return success ? [data] : [];
    }),
  );
const MessageSchema = z.object({ id: z.string(), text: z.string(), attachments: readable(ComposerAttachmentSchema) });
const QueueSchema = z.object({ serverId: z.string(), agentId: z.string(), messages: readable(MessageSchema) });

const noQueues: Queues = new Map();

interface Deps {
  store: SessionStore;
  storage: KeyValueStore;
  /** Messages come from drafts and reviews, and go back into them to be edited. */
  saveDrafts: () => Promise<void>;
}

/**
 * Keeps what waits for agents on the device, for the next start and for other tabs: they share one record, so that a
 * message which one of them has taken out waits in none.
 */
export function keepQueuedMessages({ store, storage, saveDrafts }: Deps) {
  const inTurn = createSerialQueue();
  /** What each host's session held when it was last in step with the device. */
  const known = new Map<string, Queues>();
  let isRead = false;

  const exchange = (): Promise<void> =>
    inTurn(async () => {
      const stored = new Map(readQueues(await storage.getItem(QUEUES_KEY)));
      const { sessions, setQueuedMessages } = store.getState();
      const before = new Map(known);
      let isChanged = false;
      /** With what has been taken out since, which goes into drafts. */
      const whole = new Map(stored);
      for (const serverId of before.keys()) {
        if (sessions.has(serverId)) continue;
        // The host was removed, and with it all that waited for its agents.
        known.delete(serverId);
        isChanged = stored.delete(serverId) || isChanged;
      }
      for (const [serverId, { queuedMessages }] of sessions) {
        const theirs = stored.get(serverId) ?? noQueues;
        const joined = preserveMapIdentity(
          queuedMessages,
          joinQueues(known.get(serverId) ?? noQueues, queuedMessages, theirs),
        );
        isChanged ||= !dequal(joined, theirs);
        whole.set(serverId, addTakenOut(joined, theirs));
        stored.set(serverId, joined);
        known.set(serverId, joined);
        setQueuedMessages(serverId, joined);
      }
      isRead = true;
      if (!isChanged) return;
      try {
        // The app may end at any moment: each text is in its new place before it leaves the old one.
        const [first, last] = [serializeQueues(whole), serializeQueues(stored)];
        await storage.setItem(QUEUES_KEY, first);
        await saveDrafts();
        if (last !== first) await storage.setItem(QUEUES_KEY, last);
      } catch (error) {
        // What this tab has changed is still to be written.
        for (const serverId of sessions.keys()) known.set(serverId, before.get(serverId) ?? noQueues);
        throw error;
      }
    });

  /** Writes what is new here, and takes over what other tabs have changed. */
  const flush = () =>
    exchange().catch((error: unknown) => console.warn("[Sending] Waiting messages are not kept for now", error));

  store.subscribe(({ sessions }) => {
    if (!isRead) return;
    const isInStep = [...sessions].every(([serverId, { queuedMessages }]) => known.get(serverId) === queuedMessages);
    if (!isInStep || sessions.size !== known.size) void flush();
  });
  void flush();
  return { flush };
}

function joinQueues(before: Queues, ours: Queues, theirs: Queues): Queues {
  const joined = new Map(theirs);
  for (const agentId of new Set([...before.keys(), ...ours.keys()])) {
    const [known = [], mine = [], stored = []] = [before, ours, theirs].map((queues) => queues.get(agentId));
    if (mine === known) continue;
    const next = joinQueue(known, mine, stored);
    if (next.length > 0) joined.set(agentId, next);
    else joined.delete(agentId);
  }
  return joined;
}

const isIn = (list: readonly QueuedComposerMessage[]) => (message: QueuedComposerMessage) =>
  list.some(({ id }) => id === message.id);

/** What the device has, but for the messages that this tab has taken out since, and with those that are new. */
function joinQueue(
  known: readonly QueuedComposerMessage[],
  mine: readonly QueuedComposerMessage[],
  stored: readonly QueuedComposerMessage[],
): QueuedComposerMessage[] {
  const waiting = stored.filter((message) => isIn(mine)(message) || !isIn(known)(message));
  const added = mine.filter((message) => !isIn(known)(message) && !isIn(stored)(message));
  // What could not be sent is first in line again.
  const firstKnown = mine.findIndex(isIn(known));
  const returned = added.filter((message) => mine.indexOf(message) < firstKnown);
  return [...returned, ...waiting, ...added.slice(returned.length)];
}

function addTakenOut(queues: Queues, before: Queues): Queues {
  const whole = new Map(queues);
  for (const [agentId, messages] of before) {
    const waiting = queues.get(agentId) ?? [];
    const takenOut = messages.filter((message) => !isIn(waiting)(message));
    if (takenOut.length > 0) whole.set(agentId, [...takenOut, ...waiting]);
  }
  return whole;
}

function serializeQueues(stored: Stored): string {
  const queues = [...stored].flatMap(([serverId, queue]) =>
    [...queue].map(([agentId, messages]) => ({ serverId, agentId, messages })),
  );
  return JSON.stringify(queues);
}

function readQueues(text: string | null): Stored {
  const stored = new Map<string, Map<string, QueuedComposerMessage[]>>();
  for (const { serverId, agentId, messages } of parseQueues(text)) {
    const queues = stored.get(serverId) ?? new Map<string, QueuedComposerMessage[]>();
    if (messages.length > 0) stored.set(serverId, queues.set(agentId, messages));
  }
  return stored;
}

function parseQueues(text: string | null): z.infer<typeof QueueSchema>[] {
  try {
    return readable(QueueSchema).parse(JSON.parse(text ?? "[]"));
  } catch {
    return []; // There is nothing in it to lose.
  }
}

let kept: ReturnType<typeof keepQueuedMessages> | undefined;

/** For the app. To be called once, at its start. */
export function keepQueuesOfApp(): void {
  const queues = keepQueuedMessages({
    store: sessionStore,
    storage: keyValueStore,
    saveDrafts: async () => {
      await Promise.all([flushDraftPersistStorage(), flushReviewDrafts()]);
    },
  });
  kept = queues;
  subscribeStoredByOtherTabs(QUEUES_KEY, () => void queues.flush());
}

/** From then on nothing waits here that another tab has sent. */
export async function catchUpWithOtherTabs(): Promise<void> {
  await kept?.flush();
}

/** Also what waits for agents of hosts that are not there yet. */
export async function readKeptQueues(): Promise<QueuedComposerMessage[]> {
  const stored = readQueues(await keyValueStore.getItem(QUEUES_KEY));
  return [...stored.values()].flatMap((queues) => [...queues.values()].flat());
}

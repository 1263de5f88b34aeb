import { dequal } from "dequal";
import { z } from "zod";
import { createSerialQueue } from "@/base/serial-queue";
import type { KeyValueStore } from "@/base/key-value-store";
import { lastingStore } from "@/device/lasting-store";
import { subscribeStoredByOtherTabs } from "@/device/other-tabs";
import { ComposerAttachmentSchema } from "./composer-attachment.ts";
import { flushDraftPersistStorage } from "./drafts/draft-store.ts";
import { EmptiedDraftSchema, keepBeforeDrafts, QUEUES_KEY, readTextMoves } from "./drafts/text-moves.ts";
import { preserveMapIdentity } from "./preserve-identity.ts";
import { readableList } from "./readable-list.ts";
import { flushReviewDrafts } from "./reviews/review-draft-store.ts";
import type { QueuedComposerMessage, SessionState } from "./session-state.ts";
import { sessionStore, type SessionStore } from "./session-store.ts";

type Queues = SessionState["queuedMessages"];
type Stored = ReadonlyMap<string, Queues>;

const MessageSchema = z.object({
  id: z.string(),
  text: z.string(),
  attachments: readableList(ComposerAttachmentSchema),
  emptied: EmptiedDraftSchema.optional().catch(undefined),
  returned: z.array(z.string()).optional().catch(undefined),
});
const QueueSchema = z.object({ serverId: z.string(), agentId: z.string(), messages: readableList(MessageSchema) });

const noQueues: Queues = new Map();
const none: ReadonlySet<string> = new Set();

interface Deps {
  store: SessionStore;
  storage: KeyValueStore;
  /** Messages come from drafts and reviews, and go back into them to be edited. */
  saveDrafts: () => Promise<void>;
  /** The ids of messages that had left their queue when the app ended, whether that was written or not. */
  readMovedOn?: () => Promise<ReadonlySet<string>>;
}

/**
 * Keeps what waits for agents on the device, for the next start and for other tabs: they share one record, so that a
 * message which one of them has taken out waits in none.
 */
export function keepQueuedMessages({ store, storage, saveDrafts, readMovedOn = async () => none }: Deps) {
  const inTurn = createSerialQueue();
  /** What each host's session held when it was last in step with the device. */
  const known = new Map<string, Queues>();
  /**
   * The ids of messages that were taken out of their queue but are still stored there, until their texts are stored in
   * their new places: the app may end at any moment.
   */
  const leaving = new Set<string>();
  let isRead = false;

  /** Takes over what other tabs have changed, and writes what is new here. Tells whether it wrote anything. */
  const exchange = (): Promise<boolean> =>
    inTurn(async () => {
      const movedOn = isRead ? none : await readMovedOn();
      const whole = new Map(readQueues(await storage.getItem(QUEUES_KEY)));
      for (const { id } of [...whole.values()].flatMap(listMessages)) if (movedOn.has(id)) leaving.add(id);
      const stored = withoutMessages(whole, leaving);
      const { sessions, setQueuedMessages } = store.getState();
      const before = new Map(known);
      let isChanged = false;
      for (const serverId of before.keys()) {
        if (sessions.has(serverId)) continue;
        // The host was removed, and with it all that waited for its agents.
        known.delete(serverId);
        isChanged = whole.delete(serverId) || isChanged;
      }
      for (const [serverId, { queuedMessages }] of sessions) {
        const theirs = stored.get(serverId) ?? noQueues;
        const joined = preserveMapIdentity(
          queuedMessages,
          joinQueues(known.get(serverId) ?? noQueues, queuedMessages, theirs),
        );
        isChanged ||= !dequal(joined, theirs);
        const kept = addTakenOut(joined, whole.get(serverId) ?? noQueues);
        for (const { id } of listMessages(kept)) leaving.add(id);
        for (const { id } of listMessages(joined)) leaving.delete(id);
        whole.set(serverId, kept);
        known.set(serverId, joined);
        setQueuedMessages(serverId, joined);
      }
      isRead = true;
      if (!isChanged) return false;
      try {
        await storage.setItem(QUEUES_KEY, serializeQueues(whole));
        return true;
      } catch (error) {
        // What this tab has changed is still to be written.
        for (const serverId of sessions.keys()) known.set(serverId, before.get(serverId) ?? noQueues);
        throw error;
      }
    });

  async function forgetLeaving(): Promise<void> {
    const ids = [...leaving];
    await saveDrafts();
    await inTurn(async () => {
      // Messages that could not be sent are back in the queue by now, and must stay.
      const gone = new Set(ids.filter((id) => leaving.has(id)));
      if (gone.size === 0) return;
      const stored = readQueues(await storage.getItem(QUEUES_KEY));
      await storage.setItem(QUEUES_KEY, serializeQueues(withoutMessages(stored, gone)));
      for (const id of gone) leaving.delete(id);
    });
  }

  /** Writes what is new here, and takes over what other tabs have changed. */
  const flush = async (): Promise<void> => {
    try {
      const isWritten = await keepBeforeDrafts(exchange());
      if (isWritten || leaving.size > 0) await forgetLeaving();
    } catch (error) {
      console.warn("[Sending] Waiting messages are not kept for now", error);
    }
  };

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
  const ours = mine.filter((message) => !known.includes(message));
  const waiting = stored
    .filter((message) => isIn(mine)(message) || !isIn(known)(message))
    .map((message) => ours.find(({ id }) => id === message.id) ?? message);
  const added = mine.filter((message) => !isIn(known)(message) && !isIn(stored)(message));
  // What could not be sent is first in line again.
  const firstKnown = mine.findIndex(isIn(known));
  const returned = added.filter((message) => mine.indexOf(message) < firstKnown);
  return [...returned, ...waiting, ...added.slice(returned.length)];
}

const listMessages = (queues: Queues): QueuedComposerMessage[] => [...queues.values()].flat();

function withoutMessages(stored: Stored, ids: ReadonlySet<string>): Map<string, Queues> {
  const stays = ({ id }: QueuedComposerMessage) => !ids.has(id);
  const withoutThem = (queues: Queues): Queues =>
    new Map(
      [...queues].flatMap(([agentId, messages]) => {
        const left = messages.filter(stays);
        return left.length > 0 ? [[agentId, left] as const] : [];
      }),
    );
  return new Map([...stored].map(([serverId, queues]) => [serverId, withoutThem(queues)]));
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
    return readableList(QueueSchema).parse(JSON.parse(text ?? "[]"));
  } catch {
    return []; // There is nothing in it to lose.
  }
}

let kept: ReturnType<typeof keepQueuedMessages> | undefined;

/** For the app. To be called once, at its start. */
export function keepQueuesOfApp(): void {
  const queues = keepQueuedMessages({
    store: sessionStore,
    storage: lastingStore,
    saveDrafts: async () => {
      await flushReviewDrafts();
      await flushDraftPersistStorage();
    },
    async readMovedOn() {
      const { returned, sentFromQueue } = await readTextMoves(lastingStore);
      return new Set([...returned, ...sentFromQueue]);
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
  const stored = readQueues(await lastingStore.getItem(QUEUES_KEY));
  return [...stored.values()].flatMap((queues) => [...queues.values()].flat());
}

/*
 * Plays random sessions of a person with a few tabs over one fake device, and compares what the
 * tabs hold with a simple model of what should wait. Each play takes its steps, then mends the
 * storage, opens a fresh tab and flushes them all. Timers are faked, and the choices come from
 * seeded dice.
 */
import { expect, test, vi } from "vitest";
import type { KeyValueStore } from "@/base/key-value-store";
import { createSerialQueue } from "@/base/serial-queue";
import { createDice } from "../../tests/fakes/dice";
import { createMemoryStore } from "../../tests/fakes/memory-store";
import { keepQueuedMessages } from "./kept-queues";
import {
  editQueuedComposerMessage,
  queueComposerMessage,
  sendQueuedComposerMessageNow,
  type MessageQueue,
} from "./queued-messages";
import { createSessionStore } from "./session-store";

vi.mock("@/device/lasting-store", () => ({}));

const PLAYS = Number(process.env["QUEUE_PLAYS"] ?? 100);
/**
 * To replay a failure, set QUEUE_SEED to the seed in its message and QUEUE_PLAYS to 1.
 */
const FIRST_SEED = Number(process.env["QUEUE_SEED"] ?? 1);
const STEPS = 40;
const agents = ["a", "b"];

/** Some tabs of one browser, in which a person lets messages wait, takes them out again and sends them. */
async function play(seed: number) {
  const { roll, pick } = createDice(seed);
  const device = createMemoryStore();
  const tabs = new Set<ReturnType<typeof open>>();
  // Shared by all tabs, so that only one at a time tries to send.
  const inOneTab = createSerialQueue();
  /** What waits for each agent, as the person sees it. */
  const truth = new Map(agents.map((agentId) => [agentId, [] as string[]]));
  /** Whatever was typed and not sent: the device has to have it at any moment, in a queue or among its drafts. */
  const unsent = new Set<string>();
  const drafts = new Set<string>();
  let queues = "";
  const lost: string[] = [];
  // The quotes matter in the search: without them, text "1" would be found within "12".
  const lookForLosses = () =>
    lost.push(...[...unsent].filter((text) => !drafts.has(text) && !queues.includes(`:"${text}"`)));
  const sent: string[] = [];
  const arrived: string[] = [];
  let isBroken = false;

  function open() {
    const store = createSessionStore();
    /** What this tab's drafts have got and given up since they were last saved. */
    const changes: (() => void)[] = [];
    const reach = async () => {
      if (isBroken) throw new Error("The disk is full.");
      if (!tabs.has(tab)) await new Promise(() => {}); // A closed tab does nothing more.
    };
    const storage: KeyValueStore = {
      ...device,
      getItem: (key) => reach().then(() => device.getItem(key)),
      async setItem(key, value) {
        await reach();
        await device.setItem(key, value);
        queues = value;
        lookForLosses();
        // The other tabs hear of a write after delays of their own, so they may catch up in a
        // varying order.
        for (const other of tabs) if (other !== tab) setTimeout(() => void other.flush(), roll(5));
      },
    };
    const saveDrafts = async () => {
      await reach();
      // Drafts change on the device only here. With broken storage the line above throws first,
      // and the changes stay for the next save.
      for (const change of changes.splice(0)) change();
      lookForLosses();
    };
    const queue: MessageQueue = {
      read: (agentId) => store.getState().sessions.get("s")?.queuedMessages.get(agentId) ?? [],
      write: (change) => store.getState().setQueuedMessages("s", change),
    };
    const tab = {
      queue,
      changes,
      flush: () => kept.flush(),
      read: (agentId: string) => queue.read(agentId).map(({ text }) => text),
    };
    tabs.add(tab);
    const kept = keepQueuedMessages({ store, storage, saveDrafts });
    // The device has been read by then, or has not.
    setTimeout(() => store.getState().initializeSession("s", null), roll(2));
    return tab;
  }

  /** Each tab hears of it, and they all want to send what is first. */
  function becomeIdle(agentId: string): void {
    let isAtWork = false;
    const [first] = truth.get(agentId)!;
    const fails = roll(3) === 0;
    // The model decides before any tab acts: a refused message stays first, any other counts as
    // sent.
    if (first && !fails) sent.push(truth.get(agentId)!.shift()!);
    for (const { queue, flush } of tabs) {
      void inOneTab(async () => {
        // Without this, a tab could still hold a message that the tab before it has just sent.
        await flush();
        const [message] = queue.read(agentId);
        if (isAtWork || !message) return;
        isAtWork = true;
        await sendQueuedComposerMessageNow({
          agentId,
          messageId: message.id,
          queue,
          submitMessage: async ({ text }) => {
            unsent.delete(text);
            if (fails) throw new Error("Refused");
            arrived.push(text);
          },
        });
      });
    }
  }

  async function step(index: number): Promise<void> {
    isBroken &&= roll(3) > 0;
    const tab = pick([...tabs]);
    const agentId = pick(agents);
    const waiting = truth.get(agentId)!;
    const choice = roll(10);
    if (choice < 4) {
      const text = `${index}`;
      unsent.add(text);
      drafts.add(text);
      // The draft is given up only with the tab's next save, so until then the text is still on
      // the device.
      tab.changes.push(() => drafts.delete(text));
      queueComposerMessage({ agentId, text, attachments: [], queue: tab.queue });
      waiting.push(text);
    } else if (choice === 4 && waiting.length > 0) {
      const text = pick(waiting);
      const { id: messageId } = tab.queue.read(agentId).find((message) => message.text === text)!;
      editQueuedComposerMessage({ agentId, messageId, queue: tab.queue });
      // The reverse of queueing: until the drafts are saved, the stored queue must go on holding
      // the text.
      tab.changes.push(() => drafts.add(text));
      waiting.splice(waiting.indexOf(text), 1);
    } else if (choice === 5 && !isBroken) becomeIdle(agentId);
    else if (choice === 6 && tabs.size === 1) isBroken = true;
    else if (choice === 7 && !isBroken && tabs.size < 3) {
      await tab.flush();
      open();
    } else if (choice > 7 && !isBroken) {
      // Brings what the tab holds to the device before it closes. If it was the last, a new one
      // starts from what is stored.
      await tab.flush();
      tabs.delete(tab);
      if (tabs.size === 0) open();
    }
    await vi.advanceTimersByTimeAsync(pick([10, 100]));
  }

  open();
  await vi.advanceTimersByTimeAsync(10);
  for (let index = 0; index < STEPS; index++) await step(index);
  isBroken = false;
  // This tab has seen none of the steps, so it shows what the device alone preserves.
  open();
  for (const tab of tabs) await tab.flush();
  await vi.advanceTimersByTimeAsync(100);
  return {
    waiting: [...tabs].map((tab) => agents.map(tab.read)),
    truth: agents.map((agentId) => truth.get(agentId)!),
    lost,
    sent,
    arrived,
  };
}

test("whatever happens to tabs and storage, each message waits in its place, or was sent once, or is a draft", async () => {
  vi.useFakeTimers();
  vi.spyOn(console, "warn").mockReturnValue();
  for (let seed = FIRST_SEED; seed < FIRST_SEED + PLAYS; seed++) {
    const { waiting, truth, lost, sent, arrived } = await play(seed);
    for (const queues of waiting) expect(queues, `QUEUE_SEED=${seed}`).toEqual(truth);
    // Comparing whole lists also catches a message that arrived twice or out of order.
    expect([arrived, lost], `QUEUE_SEED=${seed}`).toEqual([sent, []]);
    // Timers left over from this play must not run during the next.
    vi.clearAllTimers();
  }
  vi.useRealTimers();
});

import { expect, test, vi } from "vitest";
import { openDevice, type Device } from "../../../tests/fakes/ending-device.ts";
import { createMemoryStore } from "../../../tests/fakes/memory-store.ts";
import type { DaemonClient } from "../../client/daemon-client.ts";
import { RequestNotSentError } from "../../client/errors.ts";

// What becomes of a text when the app ends between any two writings of its way from the draft to the agent, or back.

const text = "How is 6";
const place = { serverId: "s", agentId: "a" };
const settle = () => vi.advanceTimersByTimeAsync(1000);

/** A host that takes each message once, and answers each time as it did the first time. */
function createHost() {
  const answers = new Map<string, string | undefined>();
  const host = {
    prompts: [] as string[],
    refusal: undefined as string | undefined,
    isAway: false,
    client: {
      isConnected: true,
      getLastServerInfoMessage: () => ({ features: { messageReceipts: true } }),
      async sendAgentMessage(_agentId: string, prompt: string, { messageId }: { messageId: string }) {
        if (host.isAway) throw new RequestNotSentError("No line");
        if (!answers.has(messageId)) {
          answers.set(messageId, host.refusal);
          if (!host.refusal) host.prompts.push(prompt);
        }
        const refusal = answers.get(messageId);
        if (refusal) throw new Error(refusal);
      },
    } as unknown as DaemonClient,
  };
  return host;
}

/** The app as it starts with what the device holds. */
async function start(device: Device, client: DaemonClient) {
  const { run, keyValueStore } = openDevice(device);
  vi.resetModules();
  vi.doMock("@/device/key-value-store", () => ({ keyValueStore }));
  const { sessionStore } = await import("../session-store.ts");
  const { getDraftStore, flushDraftPersistStorage } = await import("../drafts/draft-store.ts");
  const { returnToDraft } = await import("../drafts/return-to-draft.ts");
  const { describeEmptiedDraft } = await import("../drafts/text-moves.ts");
  const { keepQueuesOfApp } = await import("../kept-queues.ts");
  const queues = await import("../queued-messages.ts");
  const { buildDraftStoreKey } = await import("../workspace-tabs/draft-keys.ts");
  const { resumeSentMessages } = await import("./resume-messages.ts");
  const { dispatchComposerAgentMessage } = await import("./send-message.ts");
  const { listReturned } = await import("./settle-message.ts");
  type TakeBack = Parameters<typeof resumeSentMessages>[0];

  const draftKey = buildDraftStoreKey(place);
  const drafts = getDraftStore();
  const { editDraftText, getDraftInput } = drafts.getState();
  const queue = queues.createMessageQueue(place.serverId);
  const takeBack: TakeBack = (message) => returnToDraft(draftKey, { text, attachments: [] }, listReturned(message));
  const dispatch = (message: object) =>
    dispatchComposerAgentMessage({
      ...place,
      client,
      text,
      attachments: [],
      encodeImages: async () => undefined,
      takeBack,
      ...message,
    });
  const takeFromField = () => {
    editDraftText({ draftKey, text: "" });
    return { text, attachments: [], emptied: describeEmptiedDraft(drafts.getState().drafts, draftKey) };
  };
  const target = () => ({ agentId: "a", queue, messageId: queue.read("a")[0]!.id });

  keepQueuesOfApp();
  void resumeSentMessages(takeBack);
  const { initializeSession, updateSessionClient } = sessionStore.getState();
  initializeSession("s", null);
  updateSessionClient("s", client, 1);
  await settle();
  return {
    run,
    /** What was written last is not yet on the device when the text goes on. */
    async type() {
      editDraftText({ draftKey, text: `${text}?` });
      await flushDraftPersistStorage();
      editDraftText({ draftKey, text });
    },
    send: () => void dispatch(takeFromField()).catch(() => {}),
    queue: () => void queues.queueComposerMessage({ agentId: "a", queue, ...takeFromField() }),
    sendQueued: () => void queues.sendQueuedComposerMessageNow({ ...target(), submitMessage: dispatch }),
    editQueued() {
      const { id, returned = [] } = queues.editQueuedComposerMessage(target())!;
      void returnToDraft(draftKey, { text, attachments: [] }, [...returned, id]);
    },
    read: () => [getDraftInput(draftKey)?.text ?? "", ...queue.read("a").map((message) => message.text)],
  };
}
type App = Awaited<ReturnType<typeof start>>;
type Step = Exclude<keyof App, "run" | "read" | "type"> | "refuse" | "cut";

test.each<{ steps: Step[] }>([
  { steps: ["send"] },
  { steps: ["queue", "sendQueued"] },
  { steps: ["queue", "editQueued"] },
  { steps: ["refuse", "send", "send"] },
  { steps: ["cut", "send", "send"] },
  { steps: ["refuse", "queue", "sendQueued", "editQueued"] },
])("a text is in one place, wherever the app ends: $steps", async ({ steps }) => {
  for (let writes = 0, isWhole = false; !isWhole; writes += 1) {
    const device = createMemoryStore();
    const host = createHost();
    const app = await start(device, host.client);
    await app.type();
    app.run.writesLeft = writes;
    for (const step of steps) {
      if (step === "refuse") host.refusal = "Refused";
      else if (step === "cut") host.isAway = true;
      else if (!app.run.isOver) app[step]();
      await settle();
    }
    isWhole = !app.run.isOver;
    app.run.isOver = true;
    host.isAway = false;

    for (const restart of [1, 2]) {
      const next = await start(device, host.client);
      const found = [...next.read(), ...host.prompts].join("\n");
      expect(found.split(text), `after ${writes} writes, start ${restart}: ${found}`).toHaveLength(2);
      next.run.isOver = true;
    }
    expect([...device.entries.keys()].filter((key) => key.includes("sent-message"))).toEqual([]);
  }
});

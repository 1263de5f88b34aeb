import { expect, test, vi } from "vitest";
import { createAgentSnapshot } from "../../../tests/fakes/agent-snapshot.ts";
import { openDevice, type Device } from "../../../tests/fakes/ending-device.ts";
import { createMemoryStore } from "../../../tests/fakes/memory-store.ts";
import type { ComposerAttachment } from "@/session/composer-attachment";

// What becomes of a first message when the app ends between any two writings while its agent is made.

const text = "How is 6";
const place = { serverId: "s", workspaceId: "w", draftId: "d" };
const settle = () => vi.advanceTimersByTimeAsync(1000);

/** A host that makes an agent, or doesn't. */
function createHost(refuses: boolean) {
  const prompts: string[] = [];
  const find = async () => (prompts.length > 0 ? createAgentSnapshot({ id: "a" }) : null);
  return {
    prompts,
    find,
    async make() {
      await new Promise((resolve) => void setTimeout(resolve, 500));
      if (refuses) throw new Error("Refused");
      prompts.push(text);
      return (await find())!;
    },
  };
}

/** The app as it starts with what the device holds. */
async function start(device: Device, host: ReturnType<typeof createHost>) {
  const { run, keyValueStore } = openDevice(device);
  vi.resetModules();
  vi.doMock("@/device/key-value-store", () => ({ keyValueStore }));
  vi.doMock("./request-draft-agent", () => ({ findDraftAgent: host.find }));
  vi.doMock("./draft-tab", () => ({ keepDraftTab() {}, turnDraftTabIntoAgent() {} }));
  vi.doMock("@/session/workspace-layout/get-layout-store", () => ({ getWorkspaceLayoutStore: () => ({}) }));
  vi.doMock("@/host-runtime/store/get-host-runtime-store", () => ({
    getHostRuntimeStore: () => ({ acceptAgentSnapshot() {} }),
  }));
  const { sessionStore } = await import("@/session/session-store");
  const { getDraftStore, flushDraftPersistStorage } = await import("@/session/drafts/draft-store");
  const { returnToDraft } = await import("@/session/drafts/return-to-draft");
  const { buildDraftStoreKey } = await import("@/session/workspace-tabs/draft-keys");
  const { createDraftAgent, resumeDraftCreations } = await import("./create-draft-agent.ts");

  const draftKey = buildDraftStoreKey({ ...place, agentId: "" });
  const { editDraftText, getDraftInput } = getDraftStore().getState();
  const type = (typed: string) => editDraftText({ draftKey, text: typed });
  void resumeDraftCreations();
  sessionStore.getState().initializeSession("s", null);
  await settle();
  return {
    run,
    type,
    flush: flushDraftPersistStorage,
    submit(attachments: ComposerAttachment[] = []) {
      type("");
      const creation = { ...place, kind: "agent" as const, text, attachments, sentAt: Date.now() };
      const takeBack = (id: string) => returnToDraft(draftKey, { text, attachments: [] }, [id]);
      createDraftAgent(creation, () => host.make(), takeBack).catch(() => {});
    },
    read: () =>
      [draftKey, buildDraftStoreKey({ serverId: "s", agentId: "a" })].map((key) => getDraftInput(key)?.text ?? ""),
  };
}

test.each([false, true])(
  "a first message is in one place, wherever the app ends; the host refuses: %s",
  async (refuses) => {
    for (let writes = 0, isWhole = false; !isWhole; writes += 1) {
      const device = createMemoryStore();
      const host = createHost(refuses);
      const app = await start(device, host);
      // What was written last is not yet on the device.
      app.type(`${text}?`);
      await app.flush();
      app.type(text);
      app.run.writesLeft = writes;
      app.submit();
      await vi.advanceTimersByTimeAsync(100);
      app.type("And 7");
      await settle();
      isWhole = !app.run.isOver;
      app.run.isOver = true;

      for (const restart of [1, 2]) {
        const next = await start(device, host);
        const found = [...next.read(), ...host.prompts].join("\n");
        expect(found.split(text), `after ${writes} writes, start ${restart}: ${found}`).toHaveLength(2);
        next.run.isOver = true;
      }
      expect([...device.entries.keys()].filter((key) => key.includes("draft-creation"))).toEqual([]);
    }
  },
);

const line = { oldLineNumber: null, newLineNumber: 6, type: "add" as const, content: "6" };
const context = { hunkHeader: "@@", targetLine: line, lines: [line] };
const comment = { filePath: "a.js", side: "new" as const, lineNumber: 6, body: "Why?", context };
const review: ComposerAttachment = {
  kind: "review",
  reviewDraftKey: "r",
  commentCount: 1,
  drafts: [],
  attachment: { type: "review", mimeType: "application/ruvak-review", cwd: "/", mode: "base", comments: [comment] },
};

test.each([
  ["Hello", text],
  [text, ""],
  [`${text}\n\na.js:6\nWhy?`, ""],
])("a draft that another window has sent as %j leaves %j in its agent's field", async (told, returned) => {
  const made = createAgentSnapshot();
  const app = await start(createMemoryStore(), { ...createHost(false), make: async () => made });
  const { sessionStore } = await import("@/session/session-store");
  const { normalizeAgentSnapshot } = await import("@/session/agent-snapshot");
  const item = { type: "user_message", text: told, clientMessageId: "d:initial-message" };
  const fetchAgentTimeline = async () => ({ entries: [{ item }], hasOlder: false });
  sessionStore.getState().updateSessionClient("s", { isConnected: true, fetchAgentTimeline } as never);
  sessionStore.getState().setAgents("s", new Map([["a", normalizeAgentSnapshot(made, "s")]]));
  app.submit([review]);
  await settle();
  expect(app.read()).toEqual(["", returned]);
});

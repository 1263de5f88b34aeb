/*
 * Plays the start of the app after it ended with messages unsent, against a local daemon and a
 * real host store. Two agents are made, and each gets a queued message in storage; one of them
 * also has a message that was already being sent. Then everything is resumed, and the agents'
 * timelines on the daemon's side tell what arrived and in which order. The device's modules are
 * mocked, so storage lives in memory and the app counts as visible.
 */
import { expect, test, vi } from "vitest";
import { createHostStoreOptions } from "../../tests/fakes/host-store-options";
import { prepareLocalDaemon } from "../../tests/local-daemon";
import { keyValueStore } from "@/device/key-value-store";
import { createDefaultDeps } from "@/host-runtime/clients/host-runtime-deps";
import { createHostRuntimeStore } from "@/host-runtime/store/host-runtime-store";
import { encodeImages } from "@/session/attachments/attachment-store";
import { QUEUES_KEY } from "@/session/drafts/text-moves";
import { keepMessage } from "@/session/sending/kept-messages";
import { resumeMessages } from "./resume-messages";

vi.mock("@/device/app-visibility", () => ({
  getIsAppActivelyVisible: () => true,
  subscribeAppVisible: () => () => {},
}));
vi.mock("@/device/other-tabs", () => ({ subscribeStoredByOtherTabs: () => () => {}, isOnlyTab: async () => false }));
vi.mock("@/device/user-activity", () => ({ watchUserActivity: () => ({ getLast: () => new Date(), stop() {} }) }));
// The factory runs before this file's own imports are ready, so it fetches the memory store
// itself.
vi.mock("@/device/key-value-store", async () => {
  const { createMemoryStore } = await import("../../tests/fakes/memory-store");
  return { keyValueStore: createMemoryStore() };
});
// Keeps the real functions but makes them spies, so that a single call can be replaced further
// down.
vi.mock("@/session/attachments/attachment-store", { spy: true });
vi.mock("@/device/secret-store", () => ({ secretStore: {} }));
vi.mock("expo-constants", () => ({ default: {} }));

const local = prepareLocalDaemon();

test("what had not been sent goes to hosts that were there first, in the order in which it was written", async () => {
  const store = createHostRuntimeStore({ ...createHostStoreOptions(), deps: createDefaultDeps() });
  const { serverId } = (await store.probeAndUpsertDirectConnection({ endpoint: `127.0.0.1:${local.daemon.port}` }))!;
  store.acquireDirectoryDemand(serverId);
  // Resuming has to come after this: the host has then reported its agents already, and the queues
  // can't count on a later report to set them going.
  await vi.waitFor(() => expect(store.getSnapshot(serverId)?.agentDirectoryStatus).toBe("ready"));
  const createAgent = () => store.getClient(serverId)!.createAgent({ provider: "claude", cwd: local.home });
  const [idle, addressed] = [await createAgent(), await createAgent()];

  const waiting = [idle, addressed].map(({ id }) => ({
    serverId,
    agentId: id,
    messages: [{ id: `after ${id}`, text: "Then this", attachments: [] }],
  }));
  // Written straight to storage, as a run that has ended would have left it.
  await keyValueStore.setItem(QUEUES_KEY, JSON.stringify(waiting));
  const sent = { text: "First this", clientMessageId: "sent", sentAt: Date.now() };
  // An earlier version could attach what this one can't read.
  const attachments = [{ kind: "gone" }] as never[];
  // Just the second agent has a message on its way, so it alone shows whether the queue waits for
  // it.
  await keepMessage({ ...sent, serverId, agentId: addressed.id, attachments });
  // The first takes longer to send.
  vi.mocked(encodeImages).mockImplementationOnce(async () => {
    // Applies to one call only. The delay gives a message that should come later the chance to
    // overtake.
    await new Promise((resolve) => setTimeout(resolve, 100));
    return [];
  });
  resumeMessages();

  const listTold = ({ id }: typeof idle) =>
    local.daemon.host.world.agents.get(id).timeline.entries.flatMap(({ item }) => {
      // What the agent answers doesn't matter, only where. Entries that are neither a message nor
      // an answer drop out through the empty list.
      if (item.type === "assistant_message") return "(answer)";
      return item.type === "user_message" ? item.text : [];
    });
  await vi.waitFor(() => expect(listTold(idle)).toEqual(["Then this", "(answer)"]));
  // The queued message comes after the answer to the first, not merely after the first message.
  await vi.waitFor(() => expect(listTold(addressed)).toEqual(["First this", "(answer)", "Then this", "(answer)"]));
});

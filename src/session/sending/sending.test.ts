/*
 * Checks sending, stopping, resuming and queueing without a daemon: clients are plain objects with
 * mocked methods, and what is kept on the device lies in a store in memory. The tests look at
 * three places that have to agree, namely the prompts on screen in the session, the records of
 * messages on their way, and the calls that reach the host. Deferred promises, fake timers and
 * locks hold a message at a certain point, so that a stop, another tab or the end of the app can
 * come in between. Records and session "s" are reset before each test, as both outlive a single
 * one.
 */
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { keyValueStore } from "@/device/key-value-store";
import { createDeferred } from "../../base/deferred.ts";
import type { DaemonClient } from "../../client/daemon-client.ts";
import { DaemonConnectionError } from "../../client/errors.ts";
import type { ComposerAttachment } from "../composer-attachment.ts";
import {
  createMessageQueue,
  editQueuedComposerMessage,
  queueComposerMessage,
  sendQueuedComposerMessageNow,
} from "../queued-messages.ts";
import { getDraftStore } from "../drafts/draft-store.ts";
import { sessionStore } from "../session-store.ts";
import { cancelComposerAgent } from "./cancel-composer-agent.ts";
import { forgetMessage, keepMessage, readKeptMessages } from "./kept-messages.ts";
import { resumeSentMessages } from "./resume-messages.ts";
import { dispatchComposerAgentMessage } from "./send-message.ts";
import { splitComposerAttachmentsForSubmit } from "./sent-attachments.ts";
import type { TakeBack } from "./settle-message.ts";

vi.mock("@/device/key-value-store", async () => {
  const { createMemoryStore } = await import("../../../tests/fakes/memory-store.ts");
  return { keyValueStore: createMemoryStore() };
});

const { initializeSession, clearSession, updateSessionServerInfo, updateSessionClient } = sessionStore.getState();
const encodeImages = async () => undefined;
/**
 * Read anew at each call, since a session fetched earlier may not show later changes. The session
 * must exist, which `beforeEach` sees to.
 */
const session = () => sessionStore.getState().sessions.get("s")!;

beforeEach(async () => {
  // A record left by an earlier test would turn up wherever `readKeptMessages` is checked.
  for (const left of await readKeptMessages()) await forgetMessage(left);
  clearSession("s");
  initializeSession("s", null);
});

const storageType = "web-indexeddb" as const;
const metadata = { id: "i", mimeType: "image/png", storageType, storageKey: "i", createdAt: 0 };
const image: ComposerAttachment = { kind: "image", metadata };
const item = { kind: "change_request" as const, number: 7, title: "T", url: "u", state: "open", body: "", labels: [] };
const change: ComposerAttachment = { kind: "github_pr", item: { ...item, projectPath: "a/b", baseRefName: null } };
const chat: ComposerAttachment = {
  kind: "chat_history",
  id: "chat_history:d",
  attachment: { type: "text", mimeType: "text/plain", text: "Before" },
  source: { serverId: "s", agentId: "a", itemCount: 1 },
};
const lines = { kind: "line_range" as const, startLine: 10, endLine: 20 };
/**
 * The screenshot makes this one count twice, as an image and as a text.
 */
const element = { url: "u", selector: "a", tag: "a", text: "", outerHTML: "", formatted: "<a>", screenshot: metadata };

test("images go apart, and the rest as the host takes it", () => {
  const composed: ComposerAttachment[] = [
    image,
    change,
    chat,
    { kind: "workspace_file", path: "docs/intro.md", selection: lines },
    { kind: "browser_element", attachment: element },
  ];
  const split = splitComposerAttachmentsForSubmit(composed);
  // One comes from `image`, the other is the screenshot of the browser element; both share
  // `metadata`.
  expect(split.images).toEqual([metadata, metadata]);
  const common = { number: 7, title: "T", url: "u" };
  const forgeType = { type: "forge_change_request", mimeType: "application/ruvak-forge-change-request" };
  // The order of composing is kept, without the plain image. `toEqual` fails on an extra null, so
  // the `baseRefName` of null must be left out and not passed on.
  expect(split.attachments).toEqual([
    { ...forgeType, ...common, forge: "github", projectPath: "a/b" },
    chat.attachment,
    expect.objectContaining({ title: "intro.md", text: "Workspace file: docs/intro.md\nLines: 10-20" }),
    expect.objectContaining({ title: "Browser element · a", text: "<a>" }),
  ]);
  // The older format has no `projectPath` and no `forge`.
  const [legacy] = splitComposerAttachmentsForSubmit([change], { format: "legacy-github" }).attachments;
  expect(legacy).toEqual({ type: "github_pr", mimeType: "application/github-pr", ...common });
});

/**
 * Gives undefined, not an empty list, when the session has no stream head for the agent. The test
 * of a refused message relies on this.
 */
const shownPrompts = () =>
  session()
    .agentStreamHead.get("a")
    ?.map((message) => "text" in message && message.text);
const takeBack = vi.fn<TakeBack>();
/**
 * Has no `clientMessageId`, so each dispatch gets a fresh one and two of them are never taken for
 * the same message.
 */
const message = { serverId: "s", agentId: "a", text: "Hi", attachments: [], encodeImages, takeBack };
const cancelAgent = vi.fn<DaemonClient["cancelAgent"]>();

test.each([true, false])("what the host refuses is taken back (tracked by the host: %s)", async (isTracked) => {
  updateSessionServerInfo("s", { serverId: "s", features: { canonicalSubmittedPrompts: isTracked } });
  const sendAgentMessage = vi.fn<DaemonClient["sendAgentMessage"]>(async () => {
    // By the time the host is asked, the message must be on screen and on the device. Should one
    // of these checks fail, its error takes the place of "Refused" and the test fails below.
    expect(shownPrompts()).toEqual(["Hi"]);
    expect(await readKeptMessages()).toMatchObject([{ text: "Hi" }]);
    throw new Error("Refused");
  });
  await expect(dispatchComposerAgentMessage({ ...message, client: { sendAgentMessage, cancelAgent } })).rejects.toThrow(
    "Refused",
  );
  // `encodeImages` gives undefined, yet the host gets an empty list.
  expect(sendAgentMessage.mock.calls[0]?.[2]).toMatchObject({ images: [], attachments: [] });
  expect(shownPrompts()).toBeUndefined();
  // The record may go a little after the promise has been rejected, hence the wait.
  await vi.waitFor(async () => expect(await readKeptMessages()).toEqual([]));
});

test("a stop also ends what comes of a message that has not left the device yet, and of no later one", async () => {
  const told: string[] = [];
  const client = {
    sendAgentMessage: async (_: string, text: string) => void told.push(text),
    cancelAgent: async () => void told.push("stop"),
  };
  const images = createDeferred<undefined>();
  // The images hold the message back on the device. It is already a submission at this point,
  // because the dispatch shows it before its first await, so the stop finds it.
  const sending = dispatchComposerAgentMessage({ ...message, client, encodeImages: () => images.promise });
  const state = { isAgentRunning: true, isCancellingAgent: false, isConnected: true };
  await cancelComposerAgent({ client, serverId: "s", agentId: "a", ...state });
  images.resolve(undefined);
  await sending;
  await dispatchComposerAgentMessage({ ...message, client, text: "Go on" });
  // The first "stop" is the press itself, which the host gets before the message. "Hi" still goes
  // out and is followed by a stop of its own; "Go on" was written after the press, so none follows
  // it.
  expect(told).toEqual(["stop", "Hi", "stop", "Go on"]);
});

/**
 * With null for its server info, the host counts as one without features. The wide return type
 * lets a test put in a function that does name some.
 */
const tellsNothing = (): object | null => null;

/**
 * A host that may take a message twice. Its timeline lacks the message the first `looksInVain` times that it is
 * fetched.
 */
function playOlderHost({ looksInVain, onSend }: { looksInVain: number; onSend?: () => void }) {
  const sendAgentMessage = vi.fn<DaemonClient["sendAgentMessage"]>(async () => {
    onSend?.();
    throw new DaemonConnectionError("Gone");
  });
  let looks = 0;
  const fetchAgentTimeline = vi.fn<() => Promise<object>>(async () => {
    looks += 1;
    // Read when the timeline is fetched, as the id is made only during the dispatch. With
    // `looksInVain` 1, the first look finds "another" and the second the id that was sent; with
    // `Infinity` it never turns up. The text is "Hi" each time, so a search that went by text
    // would be wrong.
    const messageId = looks > looksInVain ? sendAgentMessage.mock.calls[0]?.[2]?.messageId : "another";
    return { entries: [{ item: { type: "user_message", text: "Hi", messageId } }], hasOlder: false };
  });
  const answers = { getLastServerInfoMessage: tellsNothing, sendAgentMessage, cancelAgent, fetchAgentTimeline };
  const client = { isConnected: true, ...answers };
  // Put into the session too, so that code which looks the host up there meets the same mocks as
  // the code that is handed the client.
  updateSessionClient("s", client as unknown as DaemonClient, 1);
  return client;
}

test.each([
  ["an older host is still at work on it", 1, true, false],
  ["an older host never got it", Infinity, false, false],
  ["the agent was stopped just then", Infinity, false, true],
])("a message whose answer got lost is not sent again when %s", async (_, looksInVain, hasArrived, isStopped) => {
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  const state = { isAgentRunning: true, isCancellingAgent: false, isConnected: true };
  // Names `client` before it is declared, which works because it runs only once the message is
  // being sent.
  const stop = () => void cancelComposerAgent({ client, serverId: "s", agentId: "a", ...state });
  const client = playOlderHost({ looksInVain, ...(isStopped && { onSend: stop }) });
  // This host does know receipts, so its age is no reason to hold the message back; only the stop
  // is.
  if (isStopped) client.getLastServerInfoMessage = () => ({ features: { messageReceipts: true } });
  // Both outcomes are handled at once, so a rejection that comes while the timers are run is not
  // reported as unhandled.
  const isSent = dispatchComposerAgentMessage({ ...message, client }).then(
    () => true,
    () => false,
  );
  await vi.waitFor(() => expect(vi.getTimerCount()).toBe(1));
  // While the timer is pending the outcome is open: the message stays on screen and its record on
  // the device.
  expect(shownPrompts()).toEqual(["Hi"]);
  // Also for the next start of the app, should it end now.
  expect((await readKeptMessages()).map((kept) => kept.isStopped === true)).toEqual([isStopped]);
  vi.runAllTimers();
  expect(await isSent).toBe(hasArrived);
  // One call also in the cases that fail: the text goes back instead of being sent a second time.
  expect(client.sendAgentMessage).toHaveBeenCalledTimes(1);
});

test("a message that lies on the device is no longer in its draft, should the app end at this moment", async () => {
  vi.stubGlobal("addEventListener", () => {});
  vi.stubGlobal("document", { addEventListener() {} });
  onTestFinished(() => void vi.unstubAllGlobals());
  const { editDraftText, flush } = getDraftStore().getState();
  editDraftText({ draftKey: "k", text: "Hi" });
  await flush();
  // Only the first edit was flushed, so the device may still hold "Hi" in the draft. The dispatch
  // has to write the emptied draft without being asked.
  editDraftText({ draftKey: "k", text: "" });
  const sendAgentMessage = vi.fn<DaemonClient["sendAgentMessage"]>();
  const sending = dispatchComposerAgentMessage({ ...message, client: { sendAgentMessage, cancelAgent } });
  // Runs microtasks alone and no timers, so a write of the draft that waited for a timer would
  // come too late.
  for (let step = 0; step < 50; step++) await Promise.resolve();
  expect(await keyValueStore.getItem("ruvak-drafts")).not.toContain("Hi");
  await sending;
});

test("what another tab is sending to an older host is left to that tab", async () => {
  vi.stubGlobal("isSecureContext", true);
  onTestFinished(() => void vi.unstubAllGlobals());
  // Picks the fields one by one, since `message` also carries functions that don't belong in a
  // record.
  const { serverId, agentId, text } = message;
  const left = { serverId, agentId, text, attachments: [], clientMessageId: "left", sentAt: 0 };
  const otherTab = createDeferred();
  // Takes the lock that `resumeSentMessages` asks for, whose name is the id of the message, and
  // holds it as another tab would.
  void navigator.locks.request("left", () => otherTab.promise);
  await keepMessage(left);
  const client = playOlderHost({ looksInVain: Infinity });
  const returnToDraft = vi.fn<() => void>();
  const resumed = resumeSentMessages(returnToDraft);
  // Goes on only when the resumed message is waiting for the lock; it is on screen by then.
  await vi.waitFor(async () =>
    expect((await navigator.locks.query()).pending).toContainEqual(expect.objectContaining({ name: "left" })),
  );
  expect(shownPrompts()).toEqual(["Hi"]);
  // Before the lock is released: whoever gets it next looks for the record, and would take the
  // message up if it were still there.
  await forgetMessage(left);
  otherTab.resolve();
  await resumed;
  for (const call of [client.sendAgentMessage, client.fetchAgentTimeline, returnToDraft])
    expect(call).not.toHaveBeenCalled();
});

test("a queued message is sent, edited or first in line again", async () => {
  const target = { agentId: "a", queue: createMessageQueue("s") };
  const waiting = () => target.queue.read("a").map(({ text }) => text);
  expect(queueComposerMessage({ ...target, text: " ", attachments: [] }).queued).toBeNull();
  // The text is trimmed to "one". The second has no text at all and is queued for its attachments,
  // unlike the blank one above, which has none.
  const [one, two] = [" one ", ""].map((text) => queueComposerMessage({ ...target, text, attachments: [image, chat] }));
  const first = { ...target, messageId: one!.queued!.id };

  const failed = await sendQueuedComposerMessageNow({
    ...first,
    submitMessage: async ({ text }) => {
      // Queued while "one" is being sent, to show that a failed message returns to the front and
      // not behind what came later.
      queueComposerMessage({ ...target, text: "later", attachments: [] });
      throw new Error(`No ${text}`);
    },
  });
  expect(failed).toEqual({ status: "failed", errorMessage: "No one" });
  expect(waiting()).toEqual(["one", "", "later"]);
  // Editing also takes the message out of the queue, which is why only "later" is left at the end.
  expect(editQueuedComposerMessage({ ...target, messageId: two!.queued!.id })?.attachments).toEqual([image, chat]);
  const submitMessage = vi.fn<() => Promise<void>>(async () => {});
  // The id from before the failure still finds the message. Once it is submitted the same id is
  // missing, so pressing twice sends it once.
  expect(await sendQueuedComposerMessageNow({ ...first, submitMessage })).toEqual({ status: "submitted" });
  expect(await sendQueuedComposerMessageNow({ ...first, submitMessage })).toEqual({ status: "missing" });
  expect(submitMessage).toHaveBeenCalledTimes(1);
  expect(waiting()).toEqual(["later"]);
});

import { beforeEach, expect, test, vi } from "vitest";
import type { DaemonClient } from "../../client/daemon-client.ts";
import type { ComposerAttachment } from "../composer-attachment.ts";
import {
  createMessageQueue,
  editQueuedComposerMessage,
  queueComposerMessage,
  sendQueuedComposerMessageNow,
} from "../queued-messages.ts";
import { sessionStore } from "../session-store.ts";
import { dispatchComposerAgentMessage } from "./send-message.ts";
import { splitComposerAttachmentsForSubmit } from "./sent-attachments.ts";

const { initializeSession, clearSession, updateSessionServerInfo } = sessionStore.getState();
const encodeImages = async () => undefined;
const session = () => sessionStore.getState().sessions.get("s")!;

beforeEach(() => {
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
  expect(split.images).toEqual([metadata, metadata]);
  const common = { number: 7, title: "T", url: "u" };
  const forgeType = { type: "forge_change_request", mimeType: "application/ruvak-forge-change-request" };
  expect(split.attachments).toEqual([
    { ...forgeType, ...common, forge: "github", projectPath: "a/b" },
    chat.attachment,
    expect.objectContaining({ title: "intro.md", text: "Workspace file: docs/intro.md\nLines: 10-20" }),
    expect.objectContaining({ title: "Browser element · a", text: "<a>" }),
  ]);
  const [legacy] = splitComposerAttachmentsForSubmit([change], { format: "legacy-github" }).attachments;
  expect(legacy).toEqual({ type: "github_pr", mimeType: "application/github-pr", ...common });
});

test.each([true, false])("what cannot be sent is taken back (tracked by the host: %s)", async (isTracked) => {
  updateSessionServerInfo("s", { serverId: "s", features: { canonicalSubmittedPrompts: isTracked } });
  const shown = () =>
    session()
      .agentStreamTail.get("a")
      ?.map((message) => "text" in message && message.text);
  const sendAgentMessage = vi.fn<DaemonClient["sendAgentMessage"]>(async () => {
    expect(shown()).toEqual(["Hi"]);
    expect(session().messageSubmissions.has("a")).toBe(isTracked);
    throw new Error("Refused");
  });
  const message = { serverId: "s", agentId: "a", text: "Hi", attachments: [], encodeImages };
  const sent = dispatchComposerAgentMessage({ ...message, client: { sendAgentMessage, isConnected: true } });
  await expect(sent).rejects.toThrow("Refused");
  expect(sendAgentMessage.mock.calls[0]?.[2]).toMatchObject({ images: [], attachments: [] });
  expect(shown()).toEqual([]);
  expect(session().messageSubmissions.size).toBe(0);
});

test("a queued message is sent, edited or first in line again", async () => {
  const target = { agentId: "a", queue: createMessageQueue("s") };
  const waiting = () => target.queue.read("a").map(({ text }) => text);
  expect(queueComposerMessage({ ...target, text: " ", attachments: [] }).queued).toBeNull();
  const [one, two] = [" one ", ""].map((text) => queueComposerMessage({ ...target, text, attachments: [image, chat] }));
  const first = { ...target, messageId: one!.queued!.id };

  const failed = await sendQueuedComposerMessageNow({
    ...first,
    submitMessage: async ({ text }) => {
      queueComposerMessage({ ...target, text: "later", attachments: [] });
      throw new Error(`No ${text}`);
    },
  });
  expect(failed).toEqual({ status: "failed", errorMessage: "No one" });
  expect(waiting()).toEqual(["one", "", "later"]);
  expect(editQueuedComposerMessage({ ...target, messageId: two!.queued!.id })?.attachments).toEqual([image]);
  const submitMessage = vi.fn<() => Promise<void>>(async () => {});
  expect(await sendQueuedComposerMessageNow({ ...first, submitMessage })).toEqual({ status: "submitted" });
  expect(await sendQueuedComposerMessageNow({ ...first, submitMessage })).toEqual({ status: "missing" });
  expect(submitMessage).toHaveBeenCalledTimes(1);
  expect(waiting()).toEqual(["later"]);
});

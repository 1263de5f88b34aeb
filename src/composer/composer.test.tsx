/*
 * Mounts the real composer with a stored draft and drives it as a person would, by typing,
 * pressing keys and buttons, and dropping files. What comes out is read in four places: the field,
 * the calls of send, the draft store, and the alert, status or toast on screen. The session, draft
 * and attachment stores outlive a single test, so drafts are kept apart by agent id, while send
 * and the session are set up anew before each test. Answers and pictures are promises that a test
 * settles itself, which lets it look at the time in between.
 */
import { QueryClientProvider } from "@tanstack/react-query";
import { act, fireEvent, render, screen } from "@testing-library/react";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { beforeEach, expect, test, vi } from "vitest";
import { useStore } from "zustand";
import { createStore } from "zustand/vanilla";
import "@/i18n/i18n";
import "@/ui/register-themes";
import { queryClient } from "@/base/query-client";
import { createDeferred } from "@/base/deferred";
import { useInputDraft } from "@/providers/form/use-input-draft";
import type { AttachmentMetadata } from "@/session/attachment-metadata";
import { persistImages } from "@/session/attachments/persist-images";
import { getDraftStore } from "@/session/drafts/draft-store";
import { returnToDraft } from "@/session/drafts/return-to-draft";
import { sessionStore } from "@/session/session-store";
import { workspaceAttachmentsStore } from "@/session/workspace-attachments/workspace-attachments-store";
import { KeyboardActionDispatcherProvider } from "@/ui/keyboard/keyboard-action-dispatcher-provider";
import { ToastProvider } from "@/ui/overlays/toast";
import { RetainedPanelActivity } from "@/ui/retained-panel";
import { createTimelineRecord } from "../../tests/fakes/timeline-record";
import { useComposerForgeAutoAttach } from "./attachments/forge/use-composer-forge-auto-attach";
import { FileDropZone } from "./attachments/file-drop/file-drop-zone";
import { Composer } from "./composer";
import type { ComposerProps } from "./composer-props";
import { MessageInput } from "./message-input/message-input";
import { ComposerTextSurface } from "./message-input/text-surface";
import { useMessageSubmission } from "./submit/use-message-submission";
import { useSpeechInput } from "./voice/use-speech-input";

// A bare mock: it gives back undefined until a test hands it a promise. A test that drops a
// picture therefore has to set its return value before the drop.
vi.mock("@/session/attachments/persist-images", () => ({ persistImages: vi.fn<() => Promise<unknown>>() }));
// With spy the real code still runs and its calls are recorded. That is enough for counting draws,
// and a single test can still put a result of its own in place of the real one.
vi.mock("./attachments/forge/use-composer-forge-auto-attach", { spy: true });
vi.mock("./submit/use-message-submission", { spy: true });
vi.mock("./message-input/message-input", { spy: true });
vi.mock("./message-input/text-surface", { spy: true });
vi.mock("./voice/use-speech-input", { spy: true });

/**
 * With the metrics given from the start, the provider can draw its children at once and need not
 * measure first.
 */
const metrics = { frame: { x: 0, y: 0, width: 1280, height: 800 }, insets: { top: 0, left: 0, right: 0, bottom: 0 } };
/**
 * One send for the whole document, so its calls and its answer have to be reset between tests.
 */
const send = vi.fn<NonNullable<ComposerProps["onSubmitMessage"]>>();

type Props = Partial<ComposerProps>;

/**
 * Joins a draft to the composer, with the agent id as the draft's key. The props of a test are
 * spread last and win, even when their value is undefined: onSubmitMessage: undefined takes send
 * away.
 */
function Writer({ agentId, ...props }: Props & { agentId: string }) {
  const draft = useInputDraft(agentId);
  return (
    <Composer
      {...draft}
      serverId="s"
      agentId={agentId}
      cwd="/"
      isPaneFocused
      onChangeText={draft.editText}
      onChangeAttachments={draft.setAttachments}
      clearDraft={draft.clear}
      onReturnUnsent={(unsent) => returnToDraft(agentId, unsent)}
      onSubmitMessage={send}
      {...props}
    />
  );
}

/**
 * Reads the store and not the field, so it also works after the composer has gone. Undefined means
 * that there is no draft under this key.
 */
const getStored = (draftKey: string) => getDraftStore().getState().getDraftInput(draftKey)?.text;
/**
 * Lets 40 ms pass inside act, so that settled promises and the state changes that follow from them
 * are drawn before the next check.
 */
const paint = () => act(() => new Promise((resolve) => setTimeout(resolve, 40)));

/**
 * Draws the composer for one agent and returns what a test needs to work with it. The field is
 * looked up once, so hide and type rely on the same element staying in place.
 */
async function open(agentId: string, props?: Props) {
  // Both flags change the same tree in place, so the providers keep their state. Without isThere
  // only the writer goes; the toast provider stays, and a notice raised on the way out can still
  // be found.
  const inPanel = (isActive: boolean, isThere = true) => (
    <QueryClientProvider client={queryClient}>
      <SafeAreaProvider initialMetrics={metrics}>
        <KeyboardActionDispatcherProvider>
          <ToastProvider>
            <RetainedPanelActivity active={isActive}>
              <FileDropZone>{isThere && <Writer agentId={agentId} {...props} />}</FileDropZone>
            </RetainedPanelActivity>
          </ToastProvider>
        </KeyboardActionDispatcherProvider>
      </SafeAreaProvider>
    </QueryClientProvider>
  );
  const view = render(inPanel(true));
  await paint();
  const field = screen.getByRole<HTMLTextAreaElement>("textbox");
  const type = (text: string) => fireEvent.change(field, { target: { value: text } });
  // Inactive but still mounted: effects and pending work of the composer go on. Leave, in
  // contrast, unmounts it.
  const hide = () => view.rerender(inPanel(false));
  const leave = () => view.rerender(inPanel(false, false));
  return { ...view, field, type, hide, leave };
}

beforeEach(() => {
  // The same width as the frame in metrics, so that both places that tell the window's size agree.
  vi.spyOn(document.documentElement, "clientWidth", "get").mockReturnValue(1280);
  // The reset also drops an answer that an earlier test left behind, such as a rejection. From
  // then on a message succeeds unless the test says otherwise.
  send.mockReset().mockResolvedValue(undefined);
  // Every writer names the session "s", and the tests that change a timeline or a queue need it to
  // exist.
  sessionStore.getState().initializeSession("s", null);
});

test("a letter draws nothing but the field itself, and a streamed word nothing at all", async () => {
  const { type } = await open("a");
  // The first is called once whenever the composer itself is drawn.
  const drawn = [vi.mocked(useMessageSubmission), vi.mocked(MessageInput), vi.mocked(ComposerTextSurface)];
  // Taking the calls out of the record makes each count start where the last one ended: after
  // three draws it gives 3, and asked again at once it gives 0.
  const take = () => drawn.map((each) => each.mock.calls.splice(0).length);
  // Until all has come that was asked for at the opening: a busy machine takes its time.
  const isStill = async () => {
    await paint();
    expect(take()).toEqual([0, 0, 0]);
  };
  // A failed try has emptied the counts already, so the next one judges only its own 40 ms. It
  // passes at the first such stretch without a draw.
  await vi.waitFor(isStill);
  // A hundred changes, from one letter to a hundred, with no pause for drawing in between other
  // than what each event brings about.
  for (let length = 1; length <= 100; length += 1) type("x".repeat(length));
  await paint();
  // In the order of the list above: the composer not at all, MessageInput once for all hundred
  // letters together, the text surface not at all.
  expect(take()).toEqual([0, 1, 0]);

  const { changeAgentTimeline } = sessionStore.getState();
  // The message id stays the same while the text grows, as it does when an answer streams in. The
  // counts were emptied by the check before, so only these three changes are measured.
  for (const text of ["One", "One more", "One more word"]) {
    const record = createTimelineRecord([{ type: "assistant_message", messageId: "m", text }]);
    act(() => changeAgentTimeline("s", "a", { record, submissions: [], synchronized: true }));
  }
  expect(take()).toEqual([0, 0, 0]);
});

test("what fails comes back in front of what was typed meanwhile", async () => {
  const { field, type } = await open("b");
  const answer = createDeferred();
  // The answer stays open, which leaves time to type a second text before the first one fails.
  send.mockReturnValue(answer.promise);
  type(" First ");
  fireEvent.keyDown(field, { key: "Enter" });
  // The field is emptied on sending and does not wait for the answer. The text arrives trimmed: "
  // First " goes out as "First".
  expect(field.value).toBe("");
  expect(send.mock.calls).toMatchObject([[{ text: "First", attachments: [], cwd: "/" }]]);
  type("Second");
  answer.reject(new Error("It is not there."));
  await paint();
  expect(screen.getByRole("alert").textContent).toBe("It is not there.");
  // The unsent text is put first, then a line break, then the newer text. Field and store must
  // agree, or the draft would differ when it is opened again.
  expect([field.value, getStored("b")]).toEqual(Array(2).fill("First\nSecond"));
});

test("what comes back leaves the focus where the person types by now", async () => {
  const { field, type } = await open("elsewhere");
  const answer = createDeferred();
  send.mockReturnValue(answer.promise);
  field.focus();
  type("Hello");
  fireEvent.keyDown(field, { key: "Enter" });
  // This input lies outside the rendered tree. The cleanup after a test does not know of it, hence
  // the remove at the end.
  const search = document.body.appendChild(document.createElement("input"));
  search.focus();
  answer.reject(new Error("It is not there."));
  await paint();
  expect([field.value, document.activeElement === search]).toEqual(["Hello", true]);
  search.remove();
});

test("a press is answered while the host is away, and the text stays", async () => {
  // Undefined overrides send, so the composer has to use its own way to the host, and no host is
  // connected here.
  const { type, field } = await open("away", { onSubmitMessage: undefined });
  type("Say it shorter");
  fireEvent.click(screen.getByRole("button", { name: "Send message" }));
  await screen.findByText("s can't be reached. What you typed stays here.");
  // Waited for rather than read once, so that it holds whether the text never left the field or is
  // put back a moment later.
  await vi.waitFor(() => expect(field.value).toBe("Say it shorter"));
});

test("a draft ends with its message, unless something new stands in it", async () => {
  const { field, type, unmount } = await open("c");
  // Two rounds on the same draft. In the first nothing follows "Hello", so the draft must be gone;
  // in the second "More" is typed before the answer comes and must outlive it.
  for (const typed of ["", "More"]) {
    const answer = createDeferred();
    send.mockReturnValue(answer.promise);
    type("Hello");
    fireEvent.keyDown(field, { key: "Enter" });
    type(typed);
    answer.resolve();
    await paint();
    // A draft that has ended may be missing or hold an empty text; both count as empty.
    expect(getStored("c") ?? "").toBe(typed);
  }
  unmount();
});

// The number is how many attachments remain in the scope after sending: none when the field is
// cleared, one when it is preserved.
test.each([
  ["clear", 0],
  ["preserve-and-lock", 1],
] as const)("what lies beside a draft ends with it: %s", async (submitBehavior, left) => {
  const element = { url: "/", selector: "b", tag: "b", text: "", outerHTML: "<b>", formatted: "<b>" };
  // A scope for each row, since the attachment store is shared and the second row leaves its
  // element there.
  const scopeKey = `beside-${submitBehavior}`;
  const store = workspaceAttachmentsStore.getState();
  store.setWorkspaceAttachments({ scopeKey, attachments: [{ kind: "browser_element", attachment: element }] });
  const { field, type } = await open(submitBehavior, { submitBehavior, attachmentScopeKeys: [scopeKey] });
  type("Look");
  fireEvent.keyDown(field, { key: "Enter" });
  await paint();
  // The element goes out with the message in both rows; they differ only in what stays behind.
  expect(send.mock.lastCall?.[0].attachments).toHaveLength(1);
  expect(workspaceAttachmentsStore.getState().attachmentsByScope.get(scopeKey) ?? []).toHaveLength(left);
});

// Each row gives its title, the typed text, the props, and then what was sent and what is left in
// the field. The title also serves as the agent id, which keeps the drafts of the rows apart.
test.each([
  ["blank text goes nowhere", " ", {}, { sent: [], left: " " }],
  ["nothing at all is sent where that is enough", "", { allowEmptySubmit: true }, { sent: [""], left: "" }],
  [
    "a locked field is left alone",
    "Hello",
    { submitBehavior: "preserve-and-lock" },
    { sent: ["Hello"], left: "Hello" },
  ],
] as const)("%s", async (name, typed, props, { sent, left }) => {
  const { field, type } = await open(name, props);
  // A plain string has no message to show, so the alert falls back to the general text. With an
  // Error it shows that error's own message.
  send.mockRejectedValue("no error");
  type(typed);
  fireEvent.keyDown(field, { key: "Enter" });
  await paint();
  expect(send.mock.calls.map(([{ text }]) => text)).toEqual(sent);
  expect(field.value).toBe(left);
  // Where nothing was sent nothing can fail, and no alert may appear. The empty text of the second
  // row does count as sent, since its list has one entry.
  expect(screen.queryByRole("alert")?.textContent).toBe(sent.length > 0 ? "Failed to send message" : undefined);
});

test("an error goes once its message turns out to have arrived", async () => {
  const { field, type } = await open("d");
  send.mockRejectedValue(new Error("No answer"));
  type("Hello");
  fireEvent.keyDown(field, { key: "Enter" });
  await paint();
  expect(screen.getByRole("alert").textContent).toBe("No answer");
  // The text equals the one that failed. Its turning up in the timeline as a user message is what
  // takes the error away.
  const record = createTimelineRecord([{ type: "user_message", messageId: "m", text: "Hello" }]);
  act(() => sessionStore.getState().changeAgentTimeline("s", "d", { record, submissions: [], synchronized: true }));
  expect(screen.queryByRole("alert")).toBeNull();
});

test.each([
  ["chat", true],
  ["terminal", false],
] as const)("files can be dropped where they can be sent: %s", async (inputMode, isInvited) => {
  const { field } = await open(inputMode, { inputMode });
  fireEvent.dragEnter(field, { dataTransfer: { types: ["Files"] } });
  // The invitation is in the tree in both rows. What differs is whether it or something around it
  // is marked as hidden, so null here means that it can be seen.
  expect(screen.getByText("Drop files here").closest("[aria-hidden=true]") === null).toBe(isInvited);
});

test("a second Enter does not send the message while what was said is still on its way", async () => {
  const speech = { isDictating: true, isVoiceMode: false, isInPlaceOfSending: false, buttons: null, overlay: null };
  // Holds for every draw until the reset. An action that returns false was not taken up by the
  // speech input, and even so Enter must not send while it is dictating.
  const listening = vi.mocked(useSpeechInput).mockReturnValue({ ...speech, runAction: () => false });
  const { field, type, unmount } = await open("e");
  type("Look at");
  fireEvent.keyDown(field, { key: "Enter" });
  expect([field.value, send.mock.calls]).toEqual(["Look at", []]);
  unmount();
  listening.mockReset();
});

/**
 * The event gives back false when its default was prevented, which is what keeps Enter from adding
 * a line to the field.
 */
const pressEnter = (field: HTMLElement) => expect(fireEvent.keyDown(field, { key: "Enter" })).toBe(false);
const sendWithButton = () => fireEvent.click(screen.getByRole("button", { name: "Send message" }));

/**
 * Brings a composer to the point where a message waits for a dropped picture. The promise has to
 * be in place before the drop, and the press has to come while it is open; the caller then settles
 * pictures or leaves them open.
 */
async function sendWithPicture(agentId: string, press: (field: HTMLElement) => unknown = sendWithButton) {
  const view = await open(agentId);
  const pictures = createDeferred<AttachmentMetadata[]>();
  vi.mocked(persistImages).mockReturnValue(pictures.promise);
  view.type("Look");
  const files = [new File(["a"], "a.png", { type: "image/png" })];
  fireEvent.drop(view.field, { dataTransfer: { types: ["Files"], files, getData: () => "" } });
  press(view.field);
  expect(screen.getByRole("status").textContent).toBe("Goes out as soon as the attachments are there.");
  return { ...view, pictures };
}

test.each([
  ["by itself", false],
  ["but not while one writes on", true],
])("a message that waits for its pictures goes %s", async (name, isWrittenOn) => {
  const { field, type, pictures } = await sendWithPicture(name);
  // Typing calls off the waiting message. The finished upload then finds nothing to send, and the
  // new text stays in the field.
  if (isWrittenOn) type("Look at");
  expect(send).not.toHaveBeenCalled();
  pictures.resolve([]);
  await paint();
  // An empty list settles the upload as well, so the message goes out without a picture. Written
  // on, the expected result is "Look at" and no call; otherwise an empty field and one call.
  expect([field.value, send.mock.calls.length]).toEqual(isWrittenOn ? ["Look at", 0] : ["", 1]);
  expect(screen.queryByRole("status")).toBeNull();
});

test("so it does when Enter was pressed, which makes no new line", async () => {
  const { pictures } = await sendWithPicture("enter", pressEnter);
  pictures.resolve([]);
  await paint();
  expect(send.mock.calls).toMatchObject([[{ text: "Look" }]]);
});

test("so it does while an address in the text is looked up", async () => {
  // A store with a single boolean, so that a change from outside the tree draws the composer
  // again.
  const lookup = createStore(() => true);
  vi.mocked(useComposerForgeAutoAttach).mockImplementation(() => ({
    isResolving: useStore(lookup),
    markForgeAttachmentRemoved: () => {},
  }));
  // The lookup holds a message back only with this prop set; without it the composer counts
  // uploads alone as attaching.
  const { field, type, unmount } = await open("address", { waitForForgeAutoAttachOnSubmit: true });
  type("Look at https://forge/pull/1");
  pressEnter(field);
  expect(screen.getByRole("status").textContent).toBe("Goes out as soon as the attachments are there.");
  // The second argument replaces the state as a whole, since a boolean has nothing to merge into.
  act(() => lookup.setState(false, true));
  await paint();
  expect(send).toHaveBeenCalledOnce();
  unmount();
  vi.mocked(useComposerForgeAutoAttach).mockReset();
});

test("what is written as the agent finishes comes after what waits for it", async () => {
  const waiting = { id: "1", text: "First", attachments: [] };
  // The map is keyed by agent id, so "queue" has to match the id that is opened below. It replaces
  // whatever was queued in this session.
  sessionStore.getState().setQueuedMessages("s", () => new Map([["queue", [waiting]]]));
  const { type, field } = await open("queue", { onSubmitMessage: undefined });
  type("Then");
  pressEnter(field);
  const queue = sessionStore.getState().sessions.get("s")?.queuedMessages.get("queue");
  // With no onSubmitMessage given, the text joins the queue at its end and does not overtake the
  // one already there.
  expect(queue?.map(({ text }) => text)).toEqual(["First", "Then"]);
});

test("a message that waits for its pictures takes them along though its panel is out of sight by then", async () => {
  const { hide, pictures } = await sendWithPicture("f");
  // Hidden before the upload ends, so the sending has to happen in a panel that is no longer
  // active but still mounted.
  hide();
  const picture = { id: "i", mimeType: "image/png", storageType: "web-indexeddb", storageKey: "i", createdAt: 0 };
  pictures.resolve([picture as AttachmentMetadata]);
  await paint();
  expect(send.mock.calls).toMatchObject([[{ text: "Look", attachments: [{ metadata: { id: "i" } }] }]]);
});

test("one is told when a message could not wait for its pictures, since its panel has ended", async () => {
  // The pictures are never settled here: the composer unmounts while its message still waits.
  const { leave } = await sendWithPicture("g");
  leave();
  await paint();
  // The text is still in the stored draft, and the notice outlives the composer because the toast
  // provider stands above it.
  expect([getStored("g"), screen.queryByText("Failed to send message") !== null]).toEqual(["Look", true]);
});

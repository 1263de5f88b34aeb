/*
 * Runs the hook on a real draft store, over a memory device that answers only when told to.
 * `openDevice` has to come before `mount`, because it makes the store that the mocked getter hands
 * out. Time is faked, so typed text stays out of the draft until `paint` lets a frame pass. Tests
 * then compare what the field shows with what the store holds.
 */
import { act, renderHook } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import type { UserComposerAttachment } from "@/session/composer-attachment";
import type * as DraftStores from "@/session/drafts/draft-store";
import { returnToDraft } from "@/session/drafts/return-to-draft";
import { createMemoryStore } from "../../../tests/fakes/memory-store";
import { useInputDraft } from "./use-input-draft";

/**
 * Gets round the mock below, which replaces the whole module and offers the getter alone. The
 * getter reads `store` at each call, so every test gets its own.
 */
const { createDraftStore } = await vi.importActual<typeof DraftStores>("@/session/drafts/draft-store");
let store: ReturnType<typeof createDraftStore>;
vi.mock("@/session/drafts/draft-store", () => ({ getDraftStore: () => store }));

const file: UserComposerAttachment = { kind: "workspace_file", path: "a.ts", selection: { kind: "whole_file" } };

const keep = (text: string) => ({ input: { text, attachments: [] }, lifecycle: "active", updatedAt: 1, version: 1 });

/** The device answers only once it is told to. */
function openDevice(kept: Record<string, string> = {}) {
  // Each reading waits for this one promise; once it is resolved, later ones pass too.
  const read = Promise.withResolvers<void>();
  const drafts = Object.fromEntries(Object.entries(kept).map(([key, text]) => [key, keep(text)]));
  const device = createMemoryStore({ "ruvak-drafts": JSON.stringify({ state: { drafts }, version: 5 }) });
  store = createDraftStore({
    storage: { ...device, getItem: (key) => read.promise.then(() => device.getItem(key)) },
    storeLegacyImage: vi.fn<never>(),
    deleteUnusedImages: async () => {},
  });
  return {
    async answer() {
      read.resolve();
      await paint();
    },
  };
}

function mount(draftKey = "k") {
  const renders = vi.fn<() => void>();
  const hook = renderHook(
    (key: string) => {
      renders();
      return useInputDraft(key);
    },
    { initialProps: draftKey },
  );
  // `draft` asks for the latest render each time. `stored` looks at "k" even after the hook has
  // moved to another key.
  return { ...hook, renders, draft: () => hook.result.current, stored: () => store.getState().getDraftInput("k") };
}

beforeEach(() => void vi.useFakeTimers());
/**
 * The async form also lets promises settle, which hydration needs besides the timer.
 */
const paint = () => act(() => vi.advanceTimersByTimeAsync(20));

test("typing draws nothing, and reaches the draft once a frame", async () => {
  await openDevice().answer();
  const { draft, renders, stored } = mount();
  await paint();
  // Mounting and hydration draw too; only what typing causes is to be counted.
  renders.mockClear();
  const writes = vi.fn<() => void>();
  store.subscribe(writes);
  for (let length = 1; length <= 100; length += 1) draft().editText("x".repeat(length));
  // The source has the text at once, while the draft still has none: the 100 edits are only
  // staged.
  expect([draft().textSource.getSnapshot().length, stored()]).toEqual([100, undefined]);
  await paint();
  expect([renders.mock.calls.length, writes.mock.calls.length, stored()?.text.length]).toEqual([0, 1, 100]);
});

test("what was typed before the device answered stands behind what it kept", async () => {
  const device = openDevice({ k: "kept " });
  const { draft, stored } = mount();
  // Before hydration the text is held back, since writing it would replace the kept draft unread.
  draft().editText("new");
  await paint();
  expect([draft().isHydrated, draft().textReplacement.text]).toEqual([false, ""]);
  await device.answer();
  // The kept text differs from the empty one at mounting, so the typed text is put behind it:
  // "kept " and "new".
  expect([draft().isHydrated, draft().textReplacement.text, stored()?.text]).toEqual([true, "kept new", "kept new"]);
});

test("after a send no late letter brings the draft back; leaving writes what is waiting", async () => {
  await openDevice().answer();
  const { draft, stored, rerender } = mount();
  await paint();
  draft().editText("hello");
  // Has to cancel the staged "hello", or the next frame would write it into the emptied draft.
  draft().clear("sent");
  await paint();
  expect([stored(), draft().textSource.getSnapshot()]).toEqual([undefined, ""]);

  draft().editText("for k");
  // No frame passes here: ending the first draft must itself write what is waiting, and under the
  // old key.
  rerender("other");
  expect([stored()?.text, draft().textSource.getSnapshot()]).toEqual(["for k", ""]);
});

test("the field follows changes from elsewhere, and keeps what is being typed", async () => {
  await openDevice().answer();
  const { draft, stored } = mount();
  await paint();
  const { key } = draft().textReplacement;
  const { editDraftText } = store.getState();
  act(() => editDraftText({ draftKey: "k", text: "from another tab" }));
  expect(draft().textReplacement.text).toBe("from another tab");
  // Not painted yet, so this text is waiting when the next change arrives, and has to be joined
  // with it instead of replaced.
  draft().editText("from another tab, and mine");
  act(() => editDraftText({ draftKey: "k", text: "theirs from another tab" }));
  await paint();
  // Both sides started from "from another tab": one put "theirs " before it, the other ", and
  // mine" behind it, and both additions stay.
  const both = "theirs from another tab, and mine";
  expect([draft().textReplacement.text, stored()?.text]).toEqual([both, both]);
  act(() => draft().replaceText("mine"));
  // The key moves on with each replacement, so it can no longer be the one from the start.
  expect(draft().textReplacement).toEqual({ key: expect.not.stringMatching(key), text: "mine" });
});

test("a message that comes back while somebody types stands before all that is typed", async () => {
  await openDevice().answer();
  const { draft, stored } = mount();
  await paint();
  // The second round types on from the result of the first. The same message then stands there
  // twice, because its earlier copy counts as typed text.
  for (const [typed, expected] of [
    ["a", "Not sent\na"],
    ["Not sent\nab", "Not sent\nNot sent\nab"],
  ] as const) {
    draft().editText(typed);
    await act(() => returnToDraft("k", { text: "Not sent", attachments: [] }));
    await paint();
    expect([draft().textReplacement.text, stored()?.text]).toEqual([expected, expected]);
  }
});

test("what is refused at once comes back as it was", async () => {
  await openDevice().answer();
  const { draft, stored } = mount();
  await paint();
  draft().editText("Hello");
  await paint();
  // An empty text is written at once, not staged. The draft is therefore empty when "Hello"
  // returns, and does not get it twice.
  draft().editText("");
  await act(() => returnToDraft("k", { text: "Hello", attachments: [] }));
  await paint();
  expect([draft().textReplacement.text, stored()?.text]).toEqual(["Hello", "Hello"]);
});

test("what a message brings back and the draft has already is there once", async () => {
  await openDevice().answer();
  const { draft, stored } = mount();
  draft().setAttachments([file]);
  await paint();
  // The copy is another object with the same content, so comparing by identity would keep both.
  await act(() => returnToDraft("k", { text: "", attachments: [{ ...file }] }));
  expect(stored()?.attachments).toEqual([file]);
});

test("a draft ends with its last attachment, unless there is a space", async () => {
  await openDevice().answer();
  const { draft, stored } = mount();
  // Hydration has not finished in this render, so the call waits for it and takes effect during
  // `paint`.
  draft().setAttachments([file]);
  await paint();
  expect(draft().attachments).toEqual([file]);
  // With no text, removing the only file leaves nothing, and the record itself is cleared.
  act(() => draft().setAttachments((all) => all.slice(1)));
  expect([draft().attachments, stored()]).toEqual([[], undefined]);
  // No render comes between these calls: each builds on the store. The space counts as content, so
  // the last one saves an empty list instead of clearing the draft.
  act(() => {
    draft().replaceText(" ");
    draft().setAttachments([file]);
    draft().setAttachments([]);
  });
  expect(stored()).toEqual({ text: " ", attachments: [] });
});

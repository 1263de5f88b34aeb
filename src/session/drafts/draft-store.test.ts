/*
 * Tests the draft store with several stores, acting as tabs, over one storage held in memory. The
 * first test plays random runs: `play` changes drafts, breaks the storage, opens and closes tabs,
 * and notes in `truth` what the person saw last. After a final flush, what each remaining tab
 * shows has to equal that, and no image in use may have been deleted. The other tests pin down
 * single cases: joining two tabs' edits, how often typing writes, when a failed write is reported,
 * and attaching a workspace file.
 */
import { expect, test, vi } from "vitest";
import type { KeyValueStore } from "@/base/key-value-store";
import { createDice } from "../../../tests/fakes/dice";
import { createMemoryStore } from "../../../tests/fakes/memory-store";
import { collectActiveAttachmentIds, type DraftInput } from "./draft-record";
import { createDraftStore } from "./draft-store";
import type { StoreLegacyImage } from "./stored-drafts";

/**
 * With DRAFT_PLAYS=1 and the DRAFT_SEED that a failed assertion prints, that one run is played
 * again.
 */
const PLAYS = Number(process.env["DRAFT_PLAYS"] ?? 300);
const FIRST_SEED = Number(process.env["DRAFT_SEED"] ?? 1);
const STEPS = 40;
const agents = ["agent:s:a", "agent:s:b", "agent:s:c"];
const storeLegacyImage = vi.fn<StoreLegacyImage>();
const sleep = (ms: number) => new Promise((resolve) => void setTimeout(resolve, ms));

/** A browser with some tabs, whose storage answers at once, or a phone, whose storage takes its time. */
async function play(seed: number) {
  const { roll, pick } = createDice(seed);
  const isPhone = roll(3) === 0;
  const device = createMemoryStore();
  const images = new Set<string>();
  const tabs = new Set<ReturnType<typeof open>>();
  /** What the person last saw of each draft, where they last touched it. */
  const truth = new Map<string, DraftInput | undefined>();
  let isBroken = false;
  let last: ReturnType<typeof open> | undefined;

  function open() {
    // Takes the tab as a function because `store` has no value until `createDraftStore` has
    // returned. It is looked up after the delay, so a tab that was closed in the meantime fails as
    // well.
    const reach = async (tab: () => object) => {
      if (isPhone) await sleep(roll(300));
      if (isBroken) throw new Error("The disk is full.");
      if (!tabs.has(tab() as never)) throw new Error("A closed tab does nothing.");
    };
    const storage: KeyValueStore = {
      ...device,
      getItem: (key) => reach(() => store).then(() => device.getItem(key)),
      async setItem(key, value) {
        await reach(() => store);
        await device.setItem(key, value);
        // The other tabs hear of a write a little later, and take it over by flushing. The waits
        // of 50 ms in `step` leave them time for that.
        for (const other of tabs) if (other !== store) setTimeout(() => void other.getState().flush(), roll(50));
      },
    };
    const store = createDraftStore({
      storage,
      storeLegacyImage,
      async deleteUnusedImages() {
        const used = new Set(collectActiveAttachmentIds(store.getState().drafts));
        // With a second tab open nothing is deleted: this store's drafts don't tell which images
        // the other still shows.
        if (tabs.size === 1) for (const id of images) if (!used.has(id)) images.delete(id);
      },
    });
    tabs.add(store);
    return store;
  }

  // A phone's storage waits on fake timers, so its work would never end unless the time moves on
  // beside it.
  const settle = (work: Promise<void>) => (isPhone ? Promise.all([work, vi.advanceTimersByTimeAsync(2000)]) : work);

  async function step(index: number): Promise<void> {
    isBroken &&= roll(3) > 0;
    const tab = isBroken && last ? last : pick([...tabs]);
    if (last && last !== tab) {
      // A person types into one tab at a time, and a page that goes out of sight writes.
      await last.getState().flush();
      await vi.advanceTimersByTimeAsync(50);
    }
    last = tab;
    const { getDraftInput, editDraftText, clearDraftInput, saveDraftInput, flush, drafts } = tab.getState();
    const draftKey = pick(agents);
    const text = getDraftInput(draftKey)?.text ?? "";
    const choice = roll(12);
    if (choice < 5) editDraftText({ draftKey, text: roll(5) === 0 ? text.slice(1) : `${text}${index} ` });
    else if (choice === 5) clearDraftInput({ draftKey, lifecycle: "sent" });
    else if (choice === 6) {
      const id = `image-${index}`;
      const metadata = { id, mimeType: "image/png", storageType: "native-file", storageKey: id, createdAt: 0 } as const;
      images.add(id);
      saveDraftInput({ draftKey, draft: { text, attachments: [{ kind: "image", metadata }] } });
    } else if (choice === 7) isBroken = true;
    else if (choice === 8 && !isPhone && tabs.size < 3) open();
    else if (choice > 8 && !isBroken) {
      // The closing tab writes first and the others get time to read; once it is out of `tabs`,
      // its storage calls fail. This is not done while the storage is broken, as unwritten text
      // would be lost with the tab.
      await settle(flush());
      await vi.advanceTimersByTimeAsync(50);
      tabs.delete(tab);
      last = undefined;
      if (tabs.size === 0) open();
    }
    // An action that left the map as it was, such as clearing a draft that is already gone, does
    // not count as a touch.
    if (choice < 7 && tab.getState().drafts !== drafts) truth.set(draftKey, getDraftInput(draftKey));
    // 6000 ms outlasts the 5000 ms until cleaning, and 400,000 ms the 300,000 ms for which a
    // finished draft counts as recent.
    await vi.advanceTimersByTimeAsync(1 + pick([0, 20, 300, 6000, 400_000]));
  }

  open();
  for (let index = 0; index < STEPS; index++) await step(index);
  isBroken = false;
  // Nothing was typed into this new tab, so it checks what the storage holds.
  if (!isPhone) open();
  for (const tab of tabs) await settle(tab.getState().flush());
  await vi.advanceTimersByTimeAsync(10_000);
  const used = [...tabs].flatMap((tab) => collectActiveAttachmentIds(tab.getState().drafts));
  return {
    expected: agents.map((key) => truth.get(key)),
    shown: [...tabs].map((tab) => agents.map((key) => tab.getState().getDraftInput(key))),
    lostImages: used.filter((id) => !images.has(id)),
  };
}

test("whatever happens to tabs and storage, every draft is as the person left it", async () => {
  vi.useFakeTimers();
  vi.spyOn(console, "warn").mockReturnValue();
  for (let seed = FIRST_SEED; seed < FIRST_SEED + PLAYS; seed++) {
    const { expected, shown, lostImages } = await play(seed);
    for (const drafts of shown) expect(drafts, `DRAFT_SEED=${seed}`).toEqual(expected);
    expect(lostImages, `DRAFT_SEED=${seed}`).toEqual([]);
    vi.clearAllTimers();
  }
  vi.useRealTimers();
});

test("what two tabs do to a draft at the same moment is all there, in both", async () => {
  vi.useFakeTimers();
  const storage = createMemoryStore();
  const tabs = [1, 2].map(() =>
    createDraftStore({ storage, storeLegacyImage, deleteUnusedImages: async () => {} }).getState(),
  );
  const [one, other] = tabs as [(typeof tabs)[0], (typeof tabs)[0]];
  const flush = async () => {
    // `one` goes twice: `other` joins its own change with what `one` wrote, and only then can
    // `one` take over the result.
    for (const tab of [one, other, one]) await tab.flush();
    return tabs.map((tab) => tab.getDraftInput("k"));
  };
  one.editDraftText({ draftKey: "k", text: "tidy up" });
  await flush();
  const file = { kind: "workspace_file", path: "a.ts", selection: { kind: "whole_file" } } as const;
  one.editDraftText({ draftKey: "k", text: "Please tidy up" });
  other.saveDraftInput({ draftKey: "k", draft: { text: "tidy up the store", attachments: [file] } });
  const both = { text: "Please tidy up the store", attachments: [file] };
  expect(await flush()).toEqual([both, both]);
  one.clearDraftInput({ draftKey: "k", lifecycle: "sent" });
  other.editDraftText({ draftKey: "k", text: `${both.text} now` });
  // What `one` sent is gone from the draft of `other` too, file included, and only the " now"
  // typed since stays.
  const rest = { text: " now", attachments: [] };
  expect(await flush()).toEqual([rest, rest]);
  vi.useRealTimers();
});

test("typing writes a few times a second, and only what is new", async () => {
  vi.useFakeTimers();
  const storage = createMemoryStore();
  const setItem = vi.spyOn(storage, "setItem");
  const deleteUnusedImages = vi.fn<() => Promise<void>>();
  const { editDraftText, flush } = createDraftStore({
    storage,
    storeLegacyImage,
    deleteUnusedImages,
  }).getState();
  // 100 letters at 10 ms each make one second, too short for the cleaning that is due after five.
  for (let letters = 1; letters <= 100; letters++) {
    editDraftText({ draftKey: "k", text: "a".repeat(letters) });
    await vi.advanceTimersByTimeAsync(10);
  }
  await flush();
  await flush();
  expect(setItem.mock.calls.length).toBeLessThanOrEqual(6);
  expect(deleteUnusedImages).not.toHaveBeenCalled();
  vi.useRealTimers();
});

test("says once that the device keeps nothing, and again after it did", async () => {
  vi.spyOn(console, "warn").mockReturnValue();
  const storage = createMemoryStore();
  const onUnkept = vi.fn<() => void>();
  const deleteUnusedImages = vi.fn<() => Promise<void>>();
  const store = createDraftStore({ storage, storeLegacyImage, deleteUnusedImages, onUnkept });
  const { editDraftText, flush } = store.getState();
  await flush();
  const setItem = vi.spyOn(storage, "setItem");
  const type = async (text: string, isFull: boolean) => {
    if (isFull) setItem.mockRejectedValueOnce(new Error("QuotaExceededError"));
    editDraftText({ draftKey: "k", text });
    await flush();
    return onUnkept.mock.calls.length;
  };
  expect([await type("a", true), await type("ab", true)]).toEqual([1, 1]);
  // The count goes on from 1: storing "abc" worked, so the failure with "abcd" is told anew.
  expect([await type("abc", false), await type("abcd", true)]).toEqual([1, 2]);
});

test("a file from the workspace is put into a draft once, and its composer takes the focus each time", async () => {
  const store = createDraftStore({
    storage: createMemoryStore(),
    storeLegacyImage,
    deleteUnusedImages: async () => {},
  });
  const { attachWorkspaceFile, clearDraftInput, editDraftText, getDraftInput } = store.getState();
  const file = { kind: "workspace_file", selection: { kind: "whole_file" } } as const;
  editDraftText({ draftKey: "k", text: "sent" });
  clearDraftInput({ draftKey: "k", lifecycle: "sent" });
  // Both paths come out as `src/a.ts`, so the second call adds no attachment but still raises the
  // focus count to 2. The text "sent" doesn't return, as a draft that was sent starts from empty.
  await attachWorkspaceFile({ draftKey: "k", attachment: { ...file, path: " ./src/a.ts" } });
  await attachWorkspaceFile({ draftKey: "k", attachment: { ...file, path: "src/a.ts" } });
  expect(getDraftInput("k")).toEqual({ text: "", attachments: [{ ...file, path: "src/a.ts" }] });
  expect(store.getState().attachmentFocusRequestByDraftKey.get("k")).toBe(2);
});

import type { StoreApi } from "zustand/vanilla";
import type { KeyValueStore } from "@/base/key-value-store";
import { createSerialQueue } from "@/base/serial-queue";
import { inOneTab } from "@/device/in-one-tab";
import { isLaterDraft, isRecentDraft, joinDraftChanges, type Drafts } from "./draft-record.ts";
import { withoutKeys } from "../preserve-identity.ts";
import { parseStoredDrafts, serializeDrafts, type StoreLegacyImage } from "./stored-drafts.ts";
import {
  areTakenTextsKept,
  DRAFTS_KEY,
  whenTakenTextsAreKept,
  withoutTakenTexts,
  type EmptiedDraft,
} from "./text-moves.ts";

/** What is typed within this time is written at once. */
const DRAFT_PERSIST_INTERVAL_MS = 200;
/** So late a browser may tell a tab what another one has written. */
const NEWS_DELAY_MS = 30;

/**
 * Keeps drafts on the device, in one record that all tabs share. So each tab reads before it writes. The latest version
 * of a draft counts; where two tabs have changed a draft without knowing of each other, both changes are joined. Where
 * reading fails, nothing is written.
 */
export function keepDrafts(
  store: StoreApi<{ drafts: Drafts }>,
  {
    storage,
    storeLegacyImage,
    readEmptied = async () => [],
    onUnkept,
  }: {
    storage: KeyValueStore;
    storeLegacyImage: StoreLegacyImage;
    /** Tells which texts have been sent from their drafts, even if the emptied drafts were not written any more. */
    readEmptied?: (() => Promise<readonly EmptiedDraft[]>) | undefined;
    onUnkept?: (() => void) | undefined;
  },
) {
  const inTurn = createSerialQueue();
  /** As last read or written; undefined before that. */
  let text: string | null | undefined;
  let stored: Drafts = new Map();
  let timer: ReturnType<typeof setTimeout> | undefined;
  let hasFailed = false;

  const hasUnwritten = () => [...store.getState().drafts].some(([key, draft]) => stored.get(key) !== draft);

  /** Takes over what other tabs have written, and writes what they do not know. */
  const exchange = () =>
    inTurn(async () => {
      clearTimeout(timer);
      timer = undefined;
      do {
        await whenTakenTextsAreKept();
        const found = await storage.getItem(DRAFTS_KEY);
        if (found !== text) await takeOver(found);
      } while (!areTakenTextsKept());
      if (hasUnwritten()) {
        const { drafts } = store.getState();
        const next = serializeDrafts(drafts);
        await storage.setItem(DRAFTS_KEY, next);
        text = next;
        stored = drafts;
      }
      hasFailed = false;
      forgetFinished();
    });

  async function takeOver(found: string | null): Promise<void> {
    const { drafts: written, isCurrent } = await parseStoredDrafts(found, storeLegacyImage);
    const theirs = text === undefined ? withoutTakenTexts(written, await readEmptied()) : written;
    const known = text === undefined ? undefined : stored;
    // What an earlier version stored is written anew, once: its tabs may be open beside this one.
    stored = isCurrent || text !== undefined ? written : new Map();
    text = found;
    store.setState(({ drafts }) => ({ drafts: joinDrafts(drafts, theirs, known) }));
  }

  /** The next writing leaves them out. */
  function forgetFinished(): void {
    const { drafts } = store.getState();
    const finished = [...drafts.keys()].filter((key) => {
      const draft = drafts.get(key)!;
      return draft.lifecycle !== "active" && !isRecentDraft(draft) && stored.get(key) === draft;
    });
    if (finished.length > 0) store.setState({ drafts: withoutKeys(drafts, finished) });
  }

  const flush = () =>
    exchange().catch((error: unknown) => {
      console.warn("[DraftStore] Failed to persist draft checkpoint", error);
      if (hasFailed || !hasUnwritten()) return;
      hasFailed = true;
      onUnkept?.();
    });
  /** The same while no other tab does it: both would read the old record, and one write over the other. */
  const flushAlone = () =>
    inOneTab(DRAFTS_KEY, async () => {
      await new Promise((resolve) => void setTimeout(resolve, NEWS_DELAY_MS));
      await flush();
    });

  store.subscribe((state, before) => {
    if (state.drafts !== before.drafts) timer ??= setTimeout(() => void flushAlone(), DRAFT_PERSIST_INTERVAL_MS);
  });
  /** Resolves once the stored drafts were read, or could not be. */
  const ready = flush();
  return { ready, isRead: () => text !== undefined, exchange, flush, flushAlone };
}

/** `known` is what was stored before; nothing at the first reading, when the later record holds. */
function joinDrafts(ours: Drafts, theirs: Drafts, known: Drafts | undefined): Drafts {
  const joined = new Map(theirs);
  for (const [key, draft] of ours) {
    const other = theirs.get(key);
    const before = known?.get(key);
    // The stored record lacks this draft. If the draft is old, another tab has finished it and then removed it. If it
    // is recent, another tab has merely written without knowing of it, so it stays.
    if (!other && before === draft && !isRecentDraft(draft)) continue;
    const haveBothChanged = known && other && draft !== before && (!before || isLaterDraft(other, before));
    if (haveBothChanged) joined.set(key, joinDraftChanges(before, draft, other));
    else if (!other || isLaterDraft(draft, other)) joined.set(key, draft);
  }
  return joined;
}

import type { StoreApi } from "zustand/vanilla";
import type { KeyValueStore } from "@/base/key-value-store";
import { createSerialQueue } from "@/base/serial-queue";
import { isLaterDraft, isRecentDraft, type Drafts } from "./draft-record.ts";
import { withoutKeys } from "../preserve-identity.ts";
import { parseStoredDrafts, serializeDrafts, type StoreLegacyImage } from "./stored-drafts.ts";

export const DRAFTS_KEY = "ruvak-drafts";
/** What is typed within this time is written at once. */
const WRITE_INTERVAL_MS = 200;

/**
 * Keeps drafts on the device, in one record that all tabs share. So nobody writes without having read: of each draft the
 * latest record holds. Where reading fails, nothing is written.
 */
export function keepDrafts(
  store: StoreApi<{ drafts: Drafts }>,
  { storage, storeLegacyImage }: { storage: KeyValueStore; storeLegacyImage: StoreLegacyImage },
) {
  const inTurn = createSerialQueue();
  /** As last read or written; undefined before that. */
  let text: string | null | undefined;
  let stored: Drafts = new Map();
  let timer: ReturnType<typeof setTimeout> | undefined;

  /** Takes over what other tabs have written, and writes what they do not know. */
  const exchange = () =>
    inTurn(async () => {
      clearTimeout(timer);
      timer = undefined;
      const found = await storage.getItem(DRAFTS_KEY);
      if (found !== text) await takeOver(found);
      const { drafts } = store.getState();
      if ([...drafts].some(([key, draft]) => stored.get(key) !== draft)) {
        const next = serializeDrafts(drafts);
        await storage.setItem(DRAFTS_KEY, next);
        text = next;
        stored = drafts;
      }
      forgetFinished();
    });

  async function takeOver(found: string | null): Promise<void> {
    const { drafts: theirs, isCurrent } = await parseStoredDrafts(found, storeLegacyImage);
    const known = stored;
    // What an earlier version stored is written anew, once: its tabs may be open beside this one.
    stored = isCurrent || text !== undefined ? theirs : new Map();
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
    exchange().catch((error: unknown) => console.warn("[DraftStore] Failed to persist draft checkpoint", error));

  store.subscribe((state, before) => {
    if (state.drafts !== before.drafts) timer ??= setTimeout(() => void flush(), WRITE_INTERVAL_MS);
  });
  /** Resolves once the stored drafts were read, or could not be. */
  const ready = flush();
  return { ready, isRead: () => text !== undefined, exchange, flush };
}

/** Of each draft the later record holds. `known` is what was stored before. */
function joinDrafts(ours: Drafts, theirs: Drafts, known: Drafts): Drafts {
  const joined = new Map(theirs);
  for (const [key, draft] of ours) {
    const other = theirs.get(key);
    // Another tab finished it so long ago that nothing tells of it any more. One that is new was only overlooked.
    if (!other && known.get(key) === draft && !isRecentDraft(draft)) continue;
    if (!other || isLaterDraft(draft, other)) joined.set(key, draft);
  }
  return joined;
}

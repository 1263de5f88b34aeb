import { createDeferred } from "@/base/deferred";
import { createSerialQueue } from "@/base/serial-queue";

/** Far more than any image needs. Whatever hangs for so long must not keep all others waiting. */
const PATIENCE_MS = 60_000;

/**
 * Sees to it that no image is deleted that is still needed: images are stored side by side, but never while unused ones
 * are being deleted.
 */
export function createAttachmentCollections() {
  const retainCounts = new Map<string, number>();
  const saves = new Set<Promise<unknown>>();
  const collections = new Set<Promise<void>>();
  const inTurn = createSerialQueue();
  /** Stored since the running collections began, whose callers could not know of these images. */
  const savedMeanwhile = new Set<string>();

  async function save<Saved extends { id: string }>(store: () => Promise<Saved>): Promise<Saved> {
    while (collections.size > 0) await Promise.allSettled(collections);
    const saving = inTime(store(), "The image could not be stored in time.");
    saves.add(saving);
    try {
      const saved = await saving;
      if (collections.size > 0) savedMeanwhile.add(saved.id);
      return saved;
    } finally {
      saves.delete(saving);
    }
  }

  async function collect(
    referencedIds: ReadonlySet<string>,
    deleteAllBut: (ids: ReadonlySet<string>) => Promise<void>,
  ): Promise<void> {
    const collection = inTurn(async () => {
      while (saves.size > 0) await Promise.allSettled(saves);
      const kept = new Set([...referencedIds, ...retainCounts.keys(), ...savedMeanwhile]);
      await inTime(deleteAllBut(kept), "Unused images could not be deleted in time.");
    });
    collections.add(collection);
    try {
      await collection;
    } finally {
      collections.delete(collection);
      if (collections.size === 0) savedMeanwhile.clear();
    }
  }

  /** Gives back what ends this one retention. */
  function retain(id: string): () => void {
    retainCounts.set(id, (retainCounts.get(id) ?? 0) + 1);
    let isHeld = true;
    return () => {
      if (!isHeld) return;
      isHeld = false;
      const others = retainCounts.get(id)! - 1;
      if (others > 0) retainCounts.set(id, others);
      else retainCounts.delete(id);
    };
  }

  return { save, collect, retain, getRetainedIds: () => new Set(retainCounts.keys()) };
}

/** What comes too late counts as failed. */
async function inTime<Result>(work: Promise<Result>, message: string): Promise<Result> {
  const late = createDeferred<never>();
  const timer = setTimeout(() => late.reject(new Error(message)), PATIENCE_MS);
  try {
    return await Promise.race([work, late.promise]);
  } finally {
    clearTimeout(timer);
  }
}

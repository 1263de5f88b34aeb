import { isOnlyTab } from "@/device/other-tabs";
import { collectRetainedAttachmentIds, garbageCollectAttachments } from "./attachment-store.ts";

/** Gives the ids of the images that are still needed. */
type ListImageIds = () => Iterable<string> | Promise<Iterable<string>>;

const lists = new Set<ListImageIds>([collectRetainedAttachmentIds]);

/** Whatever refers to stored images says so here, or loses them. */
export function registerImageUses(list: ListImageIds): void {
  lists.add(list);
}

let areAllRegistered = false;

/**
 * To be called once every module that refers to images has been loaded and has registered its list. Before that nothing
 * is deleted, since images of a missing list would seem unused.
 */
export function allImageUsesAreRegistered(): void {
  areAllRegistered = true;
}

/** Does nothing while other tabs are open: they may need images of which this tab does not know. */
export async function deleteUnusedImages(): Promise<void> {
  if (!areAllRegistered || !(await isOnlyTab())) return;
  const referencedIds = new Set<string>();
  const look = async () => {
    for (const ids of await Promise.all([...lists].map(async (list) => list()))) {
      for (const id of ids) referencedIds.add(id);
    }
  };
  // An image may change its place while the lists are asked, as when a draft is sent.
  await look();
  await look();
  await garbageCollectAttachments({ referencedIds });
}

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

/** Nothing is deleted before this: messages say which images they need only when their code has come. */
export function allImageUsesAreRegistered(): void {
  areAllRegistered = true;
}

/** Other tabs need images that this one does not know, so it waits for a time when there are none. */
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

/*
 * Turns pasted files into picked images; items that are not files, files that come back null and a
 * null clipboard add nothing.
 */
import { droppedItemsToImages } from "@/device/dropped-files";
import type { PickedImage } from "@/device/picked-files";

/** The pictures among what is pasted. */
export function collectImageFilesFromClipboardData(data: Pick<DataTransfer, "items"> | null): PickedImage[] {
  const files = [...(data?.items ?? [])].flatMap((item) => (item.kind === "file" && item.getAsFile()) || []);
  return droppedItemsToImages(files.map((file) => ({ kind: "web-file", file })));
}

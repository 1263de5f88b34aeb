/*
 * Splits what was dropped into pictures and other files. The second function asks the first about
 * each item and keeps those that gave no picture, so an item lands in exactly one of the two
 * lists. The bytes of a desktop path are read only when its `readBytes` is called.
 */
import { toByteArray } from "base64-js";
import { z } from "zod";
import { getFileNameFromPath } from "@/base/file-names";
import { invokeDesktopCommand } from "./desktop-bridge";
import { getMimeTypeFromPath, resolveRasterImageMimeType } from "./file-type";
import { selectWebFile, type PickedImage, type SelectedFile } from "./picked-files";

/** What was dropped: the desktop shell gives paths, a browser the files themselves. */
export type DroppedFileItem = { kind: "desktop-path"; path: string } | { kind: "web-file"; file: File };

async function readDesktopFileBytes(path: string): Promise<Uint8Array> {
  // The shell sends the bytes as base64 text; an answer that is no string throws here.
  return toByteArray(z.string().parse(await invokeDesktopCommand("read_dropped_file", { path })));
}

/** The pictures, which go with the message itself. */
export function droppedItemsToImages(items: readonly DroppedFileItem[]): PickedImage[] {
  return items.flatMap((item): PickedImage[] => {
    const path = item.kind === "web-file" ? item.file.name : item.path;
    const type = item.kind === "web-file" ? item.file.type : undefined;
    // Where a browser gives an empty type, the ending decides: "a.PNG" is a picture then, while
    // "a.svg" gives undefined and goes to the other files.
    const mimeType = resolveRasterImageMimeType({ path, ...(type && { mimeType: type }) });
    if (!mimeType) return [];
    const source =
      item.kind === "web-file" ? { kind: "blob" as const, blob: item.file } : { kind: "file_uri" as const, uri: path };
    return [{ source, mimeType, fileName: getFileNameFromPath(path) }];
  });
}

/** All others, which are brought to the host. */
export function droppedItemsToSelectedFiles(
  items: readonly DroppedFileItem[],
  { readDesktopFileBytes: read = readDesktopFileBytes } = {},
): SelectedFile[] {
  // Asking about one item at a time keeps a single rule for what a picture is, so a change there
  // moves items between the lists without losing or doubling them.
  return items
    .filter((item) => droppedItemsToImages([item]).length === 0)
    .map((item) => {
      if (item.kind === "desktop-path") {
        const { path } = item;
        return {
          fileName: getFileNameFromPath(path),
          mimeType: getMimeTypeFromPath(path),
          readBytes: () => read(path),
        };
      }
      return selectWebFile(item.file);
    });
}

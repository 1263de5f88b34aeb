/*
 * Turns a copied image into a picked one, always as PNG.
 */
import { getImageAsync, hasImageAsync } from "expo-clipboard";
import type { PickedImage } from "./picked-files";

/** Null when no image was copied. */
export async function readClipboardImage(): Promise<PickedImage | null> {
  // Null also when the image is gone between the two calls.
  const image = (await hasImageAsync()) ? await getImageAsync({ format: "png" }) : null;
  if (!image) return null;
  return { source: { kind: "data_url", dataUrl: image.data }, mimeType: "image/png", fileName: "clipboard.png" };
}

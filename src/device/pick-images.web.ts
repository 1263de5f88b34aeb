/*
 * Lets images be chosen from the machine and returns them as blobs. Each file passes through the
 * normalizer as an object URL, and a map leads from that URL back to its blob.
 */
import { normalizePickedImageAssets } from "./image-asset";
import type { PickedImage } from "./picked-files";
import { chooseFiles } from "./choose-files.web";

/** Has the person choose images of this machine. Empty when they think better of it. */
export async function pickLibraryImages(): Promise<PickedImage[] | null> {
  const files = await chooseFiles({ accept: "image/*" });
  const blobs = new Map<string, Blob>(files.map((file) => [URL.createObjectURL(file), file]));
  try {
    const assets = [...blobs.keys()].map((uri, index) => ({
      uri,
      mimeType: files[index]!.type,
      fileName: files[index]!.name,
    }));
    const images = await normalizePickedImageAssets(assets, async (uri) => {
      // The drawn copy gets a key of its own, such as `blob:x#png` for `blob:x`, beside the
      // original.
      blobs.set(`${uri}#png`, await drawPng(uri));
      return `${uri}#png`;
    });
    // The URLs end with this call, so callers get the blobs themselves.
    return images.map(({ source, ...image }) => ({
      ...image,
      source: source.kind === "file_uri" ? { kind: "blob", blob: blobs.get(source.uri)! } : source,
    }));
  } finally {
    for (const uri of blobs.keys()) URL.revokeObjectURL(uri);
  }
}

async function drawPng(uri: string): Promise<Blob> {
  const image = new Image();
  image.src = uri;
  // Fails for an unreadable image, and the size below is known only afterwards.
  await image.decode();
  const canvas = document.createElement("canvas");
  canvas.width = image.naturalWidth;
  canvas.height = image.naturalHeight;
  canvas.getContext("2d")!.drawImage(image, 0, 0);
  const blob = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, "image/png"));
  if (!blob) throw new Error("The image could not be drawn.");
  return blob;
}

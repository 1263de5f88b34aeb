/*
 * Checks which picked images keep their address and which are converted, and the type and name
 * that each gets.
 */
import { expect, test } from "vitest";
import { normalizePickedImageAssets, type ImageAsset } from "./image-asset";

test.each<[string, ImageAsset, [uri: string, mimeType: string, fileName: string | null]]>([
  [
    "a phone's own format becomes a PNG",
    { uri: "file:///1.HEIC", mimeType: "image/heic", fileName: "IMG.1.HEIC" },
    ["png of file:///1.HEIC", "image/png", "IMG.1.png"],
  ],
  [
    "its type tells more than its name",
    { uri: "file:///a.png", mimeType: "image/JPEG", fileName: "a.png" },
    ["file:///a.png", "image/jpeg", "a.jpg"],
  ],
  [
    "an address may have no ending",
    { uri: "content://media/7", fileName: "shot.jpeg" },
    ["content://media/7", "image/jpeg", "shot.jpg"],
  ],
  [
    "an address may go on behind its ending",
    { uri: "file:///a.jpeg?size=2" },
    ["file:///a.jpeg?size=2", "image/jpeg", null],
  ],
  ["nothing is known of it", { uri: "content://media/8" }, ["png of content://media/8", "image/png", null]],
])("%s", async (_, asset, [uri, mimeType, fileName]) => {
  const [image] = await normalizePickedImageAssets([asset], async (original) => `png of ${original}`);
  expect(image).toEqual({ source: { kind: "file_uri", uri }, mimeType, fileName });
});

import type { PickedImage } from "./picked-files";

/** An image of the person's library, as the system gives it. */
export interface ImageAsset {
  uri: string;
  mimeType?: string | undefined;
  fileName?: string | null | undefined;
}

const formats = {
  jpeg: { mimeType: "image/jpeg", extension: "jpg" },
  png: { mimeType: "image/png", extension: "png" },
};
type Format = (typeof formats)[keyof typeof formats];

const endingOf = (name: string | null | undefined) => /\.([a-z\d]+)$/i.exec(name ?? "")?.[1]?.toLowerCase();
const byEnding = (ending: string | undefined): Format | undefined => {
  if (ending === "png") return formats.png;
  return ending === "jpg" || ending === "jpeg" ? formats.jpeg : undefined;
};
const byType = (type: string | undefined): Format | undefined =>
  type?.startsWith("image/") ? byEnding(type.slice("image/".length)) : undefined;

/** Nothing for an image that not every agent can read. */
function findImageFormat({ uri, mimeType, fileName }: ImageAsset): Format | undefined {
  const ending = endingOf(uri.replace(/[#?].*$/s, ""));
  if (ending && !byEnding(ending)) return undefined;
  return byType(mimeType?.toLowerCase()) ?? byEnding(endingOf(fileName)) ?? byEnding(ending);
}

const rename = (fileName: string | null | undefined, extension: string) =>
  fileName ? `${fileName.replace(/\.[^./\\]+$/, "")}.${extension}` : null;

/** Makes every image a JPEG or a PNG. `toPng` gives the address of a copy. */
export function normalizePickedImageAssets(
  assets: readonly ImageAsset[],
  toPng: (uri: string) => Promise<string>,
): Promise<PickedImage[]> {
  return Promise.all(
    assets.map(async (asset) => {
      const format = findImageFormat(asset);
      const uri = format ? asset.uri : await toPng(asset.uri);
      const { mimeType, extension } = format ?? formats.png;
      return { source: { kind: "file_uri" as const, uri }, mimeType, fileName: rename(asset.fileName, extension) };
    }),
  );
}

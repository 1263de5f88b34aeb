import { readdir, stat } from "node:fs/promises";
import { extname, join } from "node:path";
import type { ProjectIconPayload } from "../../../src/protocol/project-records.ts";
import { findInside } from "../files/inside.ts";
import { readRealFile } from "../files/real-file.ts";

const folders = ["", "public", "assets", "static", "src", "docs"];
const names = ["icon", "logo", "favicon", "app-icon"];
const mimeTypes: Record<string, string> = {
  ".svg": "image/svg+xml",
  ".png": "image/png",
  ".ico": "image/x-icon",
  ".jpg": "image/jpeg",
  ".webp": "image/webp",
};
const largest = 512 * 1024;

interface IconFile {
  path: string;
  mimeType: string;
  /** Another one once the file has changed. */
  revision: string;
}

/** The picture by which people know the project, where they usually keep it. A link may not lead out of the project. */
export async function findIconFile(root: string): Promise<IconFile | null> {
  for (const folder of folders) {
    const files = await readdir(join(root, folder)).catch(() => []);
    for (const name of names) {
      const file = files.find((found) => mimeTypes[extname(found)] && found.startsWith(`${name}.`));
      const path = file && (await findInside(root, join(folder, file)).catch(() => undefined));
      const found = path && (await stat(path).catch(() => undefined));
      if (!found || !found.isFile() || found.size > largest) continue;
      return { path, mimeType: mimeTypes[extname(file)]!, revision: `${file}-${found.size}-${found.mtimeMs}` };
    }
  }
  return null;
}

export async function findProjectIcon(root: string): Promise<ProjectIconPayload | null> {
  const file = await findIconFile(root);
  return file && { data: (await readRealFile(file.path, largest)).toString("base64"), mimeType: file.mimeType };
}

/** Tells the kind of an uploaded picture by its first bytes. */
export function readUploadedIcon(data: string): ProjectIconPayload {
  const bytes = Buffer.from(data, "base64");
  const start = bytes.subarray(0, 16).toString("latin1");
  if (bytes.length > largest) throw new Error("An icon can have up to 512 KB.");
  const found = [
    [start.startsWith("\x89PNG"), ".png"],
    [start.startsWith("\xff\xd8\xff"), ".jpg"],
    [start.startsWith("RIFF") && start.includes("WEBP"), ".webp"],
    [start.startsWith("\0\0\x01\0"), ".ico"],
    [/^\s*<(\?xml|svg|!--)/.test(start), ".svg"],
  ].find(([isKind]) => isKind)?.[1];
  if (typeof found !== "string") throw new Error("An icon has to be a PNG, JPEG, WebP, ICO or SVG picture.");
  return { data, mimeType: mimeTypes[found]! };
}

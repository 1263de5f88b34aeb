import { readdir, readFile } from "node:fs/promises";
import { extname, join } from "node:path";
import type { ProjectIconPayload } from "../../../src/protocol/project-records.ts";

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

/** The picture by which people know the project, where they usually keep it. */
export async function findProjectIcon(root: string): Promise<ProjectIconPayload | null> {
  for (const folder of folders) {
    const files = await readdir(join(root, folder)).catch(() => []);
    for (const name of names) {
      const file = files.find((found) => mimeTypes[extname(found)] && found.startsWith(`${name}.`));
      const bytes = file && (await readFile(join(root, folder, file)).catch(() => undefined));
      if (!bytes || bytes.length > largest) continue;
      return { data: bytes.toString("base64"), mimeType: mimeTypes[extname(file)]! };
    }
  }
  return null;
}

/** Tells what kind of picture somebody has uploaded, by its first bytes. */
export function readUploadedIcon(data: string): ProjectIconPayload {
  const bytes = Buffer.from(data, "base64");
  const start = bytes.subarray(0, 16).toString("latin1");
  if (bytes.length > largest) throw new Error("An icon can have up to 512 KB.");
  const found = [
    [start.startsWith("\x89PNG"), ".png"],
    [start.startsWith("\xff\xd8\xff"), ".jpg"],
    [start.startsWith("RIFF") && start.includes("WEBP"), ".webp"],
    [/^\s*<(\?xml|svg|!--)/.test(start), ".svg"],
  ].find(([isKind]) => isKind)?.[1];
  if (typeof found !== "string") throw new Error("An icon has to be a PNG, JPEG, WebP or SVG picture.");
  return { data, mimeType: mimeTypes[found]! };
}

import { createReadStream } from "node:fs";
import { readFile, stat } from "node:fs/promises";
import type { RequestListener } from "node:http";
import { extname, join, normalize, sep } from "node:path";
import { pipeline } from "node:stream/promises";

const types: Record<string, string> = {
  ".css": "text/css; charset=utf-8",
  ".html": "text/html; charset=utf-8",
  ".ico": "image/x-icon",
  ".js": "text/javascript; charset=utf-8",
  ".json": "application/json; charset=utf-8",
  ".png": "image/png",
  ".svg": "image/svg+xml",
  ".ttf": "font/ttf",
  ".wasm": "application/wasm",
};

async function isFile(path: string): Promise<boolean> {
  return stat(path).then(
    (found) => found.isFile(),
    () => false,
  );
}

/** An address that is no proper one names no file: the app tells what it makes of it. */
function readPath(url: string): string {
  const { pathname } = new URL(url, "http://localhost");
  try {
    return normalize(decodeURIComponent(pathname));
  } catch {
    return pathname;
  }
}

/** The build has left compressed copies beside its files, best first. */
const encodings = [
  { name: "br", ending: ".br" },
  { name: "gzip", ending: ".gz" },
];

async function findCopy(file: string, accepted = ""): Promise<{ name: string; ending: string } | undefined> {
  const names = accepted.split(",").map((entry) => entry.trim().split(";")[0]);
  for (const encoding of encodings)
    if (names.includes(encoding.name) && (await isFile(file + encoding.ending))) return encoding;
  return undefined;
}

/** Serves an exported single-page app: its files by name, index.html for every other path, with `head` added to it. */
export function serveFolder(folder: string, head = ""): RequestListener {
  return (request, response) => {
    void (async () => {
      const path = readPath(request.url ?? "/");
      const named = join(folder, path);
      const inside = named.startsWith(folder + sep) && (await isFile(named));
      if (!inside && extname(path)) {
        response.writeHead(404).end();
        return;
      }
      const file = inside ? named : join(folder, "index.html");
      const hashed = path.startsWith("/_expo/static/") || path.startsWith("/assets/");
      const copy = await findCopy(file, request.headers["accept-encoding"]);
      response.writeHead(200, {
        // Another page could lay itself over the app, and have people press what they don't see.
        "content-security-policy": "frame-ancestors 'none'",
        "content-type": types[extname(file)] ?? "application/octet-stream",
        "cache-control": inside && hashed ? "public, max-age=31536000, immutable" : "no-cache",
        // A cache in between must not give a compressed answer to a browser that can't read it.
        vary: "accept-encoding",
        ...(copy && { "content-encoding": copy.name }),
      });
      if (extname(file) !== ".html") return await pipeline(createReadStream(file + (copy?.ending ?? "")), response);
      response.end((await readFile(file, "utf8")).replace("</head>", () => `${head}</head>`));
    })().catch(() => response.destroy());
  };
}

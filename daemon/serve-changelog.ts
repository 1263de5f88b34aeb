import { createReadStream } from "node:fs";
import type { RequestListener } from "node:http";
import { join } from "node:path";
import { pipeline } from "node:stream/promises";

export const changelogPath = "/changelog.md";

/** The project's own change log, so that the app can show it as it stands here, and without the internet. */
export const serveChangelog: RequestListener = (_request, response) => {
  response.writeHead(200, { "content-type": "text/markdown; charset=utf-8", "cache-control": "no-cache" });
  pipeline(createReadStream(join(import.meta.dirname, "../CHANGELOG.md")), response).catch(() => response.destroy());
};

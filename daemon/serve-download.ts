import { open } from "node:fs/promises";
import type { RequestListener } from "node:http";
import { pipeline } from "node:stream/promises";
import { isAllowedRequest } from "./sessions/allowed-request.ts";
import type { Downloads } from "./world/files/downloads.ts";

export const downloadPath = "/api/files/download";

/** Sends the file that belongs to the token in the address, as one to be saved. */
export function serveDownload(downloads: Downloads): RequestListener {
  return (request, response) => {
    void (async () => {
      const token = new URL(request.url ?? "/", "http://localhost").searchParams.get("token") ?? "";
      const isAllowed = request.method === "GET" && isAllowedRequest(request);
      const download = isAllowed ? downloads.take(token) : undefined;
      const file = download && (await open(download.place).catch(() => undefined));
      if (!file) {
        response.writeHead(404).end("There is nothing to download here any more.");
        return;
      }
      response.writeHead(200, {
        "content-type": "application/octet-stream",
        "content-length": (await file.stat()).size,
        "content-disposition": `attachment; filename*=UTF-8''${encodeName(download.fileName)}`,
        "cache-control": "no-store",
      });
      await pipeline(file.createReadStream(), response);
    })().catch(() => response.destroy());
  };
}

function encodeName(name: string): string {
  return encodeURIComponent(name).replaceAll(/['()*]/g, (sign) => `%${sign.charCodeAt(0).toString(16)}`);
}

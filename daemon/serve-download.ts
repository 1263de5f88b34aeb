import type { RequestListener } from "node:http";
import { pipeline } from "node:stream/promises";
import { describeEntrance, findVisitor } from "./sessions/allowed-request.ts";
import type { SessionHost } from "./sessions/session-host.ts";

export const downloadPath = "/api/files/download";

/** Sends the file that belongs to the token in the address, as one to be saved. */
export function serveDownload(host: SessionHost): RequestListener {
  return (request, response) => {
    void (async () => {
      const token = new URL(request.url ?? "/", "http://localhost").searchParams.get("token") ?? "";
      const isAllowed = request.method === "GET" && findVisitor(request, describeEntrance(host));
      const download = isAllowed && (await host.world.downloads.take(token));
      // Without the token: a refused one may still be good.
      host.log.add(`GET ${downloadPath}: ${download ? "sent" : "refused"}`);
      if (!download) {
        response.writeHead(404).end("There is nothing to download here any more.");
        return;
      }
      const { file, fileName } = download;
      const { size } = await file.stat();
      response.writeHead(200, {
        "content-type": "application/octet-stream",
        "content-length": size,
        "content-disposition": `attachment; filename*=UTF-8''${encodeName(fileName)}`,
        "cache-control": "no-store",
        // A page among the files must never run as one of the daemon's own.
        "x-content-type-options": "nosniff",
      });
      // What an agent adds meanwhile would be taken for the next answer.
      await pipeline(file.createReadStream({ end: Math.max(0, size - 1) }), response);
    })().catch(() => response.destroy());
  };
}

function encodeName(name: string): string {
  return encodeURIComponent(name).replaceAll(/['()*]/g, (sign) => `%${sign.charCodeAt(0).toString(16)}`);
}

// What a start needs besides the libraries: `node scripts/launch.mjs node scripts/prepare.ts` brings those, too. A daemon
// at work runs it for its successor, and may be of an older version: the command, and `--try`, have to stay.
import { randomUUID } from "node:crypto";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { formatCaughtValue, toErrorMessage } from "../src/base/error-message.ts";
import { dist } from "../daemon/settings.ts";
import { buildWeb } from "./build-app.ts";

export function preparePages(): void {
  buildWeb({ dist, routes: process.env["GALLERY"] ? "src/gallery" : "src/routes" });
}

/** Starts this version on a port and data of its own. Fails where it could not take over. */
export async function tryToStart(): Promise<void> {
  const { startDaemon } = await import("../daemon/daemon.ts");
  const home = await mkdtemp(join(tmpdir(), "ruvak-try-"));
  try {
    // Everybody with an account on this machine can reach it.
    const daemon = await startDaemon({ port: 0, dist, home, password: randomUUID() });
    const page = await fetch(`http://127.0.0.1:${daemon.port}/`);
    await daemon.close();
    if (!page.ok) throw new Error(`It answers with ${page.status} in place of its page.`);
  } finally {
    await rm(home, { recursive: true, force: true, maxRetries: 10 });
  }
}

if (import.meta.main) {
  try {
    preparePages();
    if (process.argv.includes("--try")) {
      await tryToStart().catch((error: unknown) => {
        console.error(formatCaughtValue(error)); // With the place, which the last line lacks.
        throw error;
      });
    }
    process.exit();
  } catch (error) {
    console.error(toErrorMessage(error));
    process.exit(1);
  }
}

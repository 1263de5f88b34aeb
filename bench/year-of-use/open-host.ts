import { startDaemon } from "../../daemon/daemon.ts";

/** What the parent process gets. */
export interface OpenedHost {
  port: number;
  seconds: number;
  megabytes: number;
}

/** Starts a daemon with the data of a folder, for as long as the parent process wants. */
const [home = ""] = process.argv.slice(2);
const start = performance.now();
const { port } = await startDaemon({ port: 0, dist: home, home, speed: Infinity });
const seconds = (performance.now() - start) / 1000;
process.send?.({ port, seconds, megabytes: process.memoryUsage().rss / 1e6 } satisfies OpenedHost);
process.on("disconnect", () => process.exit());

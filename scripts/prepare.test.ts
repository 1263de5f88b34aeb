import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import type { DaemonOptions } from "../daemon/daemon.ts";
import { DaemonClient } from "../src/client/daemon-client.ts";

const enter = vi.fn<(port: number) => Promise<void>>();
vi.mock("../daemon/daemon.ts", async (load) => {
  const { startDaemon } = await load<typeof import("../daemon/daemon.ts")>();
  return {
    async startDaemon(options: DaemonOptions) {
      const daemon = await startDaemon(options);
      await enter(daemon.port).catch(() => {});
      return daemon;
    },
  };
});

test("a daemon that is only tried serves its page, and lets nobody in who finds its port", async () => {
  const dist = await mkdtemp(join(tmpdir(), "ruvak-"));
  onTestFinished(() => rm(dist, { recursive: true }));
  await writeFile(join(dist, "index.html"), "");
  vi.stubEnv("RUVAK_DIST", dist);
  enter.mockImplementation(async (port) => {
    const stranger = new DaemonClient({ url: `ws://127.0.0.1:${port}/ws`, clientId: "stranger" });
    await stranger.connect().finally(() => stranger.close());
  });
  const { tryToStart } = await import("./prepare.ts");
  await tryToStart();
  await expect(enter.mock.results[0]?.value).rejects.toThrow("Password required");
});

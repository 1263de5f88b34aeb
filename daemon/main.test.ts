import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtemp, rm } from "node:fs/promises";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { text } from "node:stream/consumers";
import { afterAll, beforeAll, expect, test } from "vitest";

let home: string;
beforeAll(async () => {
  home = await mkdtemp(join(tmpdir(), "ruvak-"));
});
afterAll(() => rm(home, { recursive: true }));

function run(port: number) {
  return spawn("node", [join(import.meta.dirname, "main.ts")], {
    env: { ...process.env, RUVAK_PORT: String(port), RUVAK_HOME: home },
    stdio: ["ignore", "pipe", "pipe"],
  });
}

test("prints its address, serves it, and ends on a signal", async () => {
  const daemon = run(0);
  const [line] = (await once(daemon.stdout, "data")) as [Buffer];
  const address = /http:\S+/.exec(line.toString())?.[0];
  expect((await fetch(`${address}/missing.js`)).status).toBe(404);
  daemon.kill();
  expect(await once(daemon, "exit")).toEqual([0, null]);
});

test("says in one sentence that its port is taken", async () => {
  const other = createServer().listen(0, "127.0.0.1");
  await once(other, "listening");
  const daemon = run((other.address() as AddressInfo).port);
  expect(await text(daemon.stderr)).toMatch(/^Port \d+ is in use\. .*\n$/);
  other.close();
});

import { fork } from "node:child_process";
import { once } from "node:events";
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";

test("a worker whose keeper is gone comes to its own end, also where it was about to say something", async () => {
  const folder = await mkdtemp(join(tmpdir(), "ruvak-"));
  onTestFinished(() => rm(folder, { recursive: true }));
  const file = join(folder, "worker.mjs");
  const line = JSON.stringify(join(import.meta.dirname, "keeper-line.ts"));
  // It is busy, and hears of the keeper's end only after it has spoken.
  const work = `process.send(""); Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 500);`;
  const end = `process.on("disconnect", () => setTimeout(() => process.exit(7), 100));`;
  await writeFile(file, `import { tellKeeper } from ${line};\n${end}\n${work}\ntellKeeper({ kind: "ready" });\n`);
  const worker = fork(file, { stdio: ["ignore", "ignore", "ignore", "ipc"] });
  await once(worker, "message");
  worker.disconnect();
  expect(await once(worker, "exit")).toEqual([7, null]);
});

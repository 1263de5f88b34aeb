import { spawn } from "node:child_process";
import { once } from "node:events";
import { join } from "node:path";
import { expect, test } from "vitest";

test("a worker whose keeper has just gone comes to its own end, whatever it says to it and to the log", async () => {
  const [line, keeper] = ["keeper-line.ts", "worker-keeper.ts"].map((file) => join(import.meta.dirname, file));
  // Until its input ends it is busy, so it can't hear of the keeper's end before it speaks.
  const work = `
    import { readFileSync } from "node:fs";
    import { setImmediate } from "node:timers/promises";
    import { tellKeeper } from ${JSON.stringify(line)};
    import { outliveLog } from ${JSON.stringify(keeper)};
    outliveLog();
    process.send("busy");
    readFileSync(0);
    tellKeeper({ kind: "ready" });
    for (const word of ["I", "am", "done"]) await setImmediate(console.log(word));`;
  const worker = spawn("node", ["--input-type=module", "--eval", work], { stdio: ["pipe", "pipe", "ignore", "ipc"] });
  await once(worker, "message");
  worker.stdout!.destroy();
  worker.on("disconnect", () => worker.stdin!.end()).disconnect();
  expect(await once(worker, "exit")).toEqual([0, null]);
});

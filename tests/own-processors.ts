import { spawnSync } from "node:child_process";
import { availableParallelism } from "node:os";

/** For this worker, and for the files that it runs later. */
const mark = "RUVAK_TEST_PROCESSORS";

// A browser, a daemon and git share much memory. In a virtual machine each processor that knows of it makes that dearer,
// so whatever one worker starts stays on a quarter of them. Elsewhere than on Linux, and without the program, it does not.
if (process.platform === "linux" && !process.env[mark]) {
  const all = availableParallelism();
  const share = Math.min(all, Math.max(2, Math.floor(all / 4)));
  const first = ((Number(process.env["VITEST_POOL_ID"]) - 1) * share) % (all - share + 1);
  process.env[mark] = `${first}-${first + share - 1}`;
  spawnSync("taskset", ["--all-tasks", "--pid", "--cpu-list", process.env[mark], String(process.pid)]);
}

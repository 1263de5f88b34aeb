import { execFile } from "node:child_process";
import { join } from "node:path";
import { promisify } from "node:util";
import { expect, test } from "vitest";

test("what nobody has ended by then ends with the daemon", async () => {
  const daemon = `
    import { spawn } from "node:child_process";
    import { endWithDaemon } from "${join(import.meta.dirname, "process-group.ts")}";
    endWithDaemon(spawn("sleep 1000; true", { shell: true, detached: true, stdio: "inherit" }));
    process.exit();`;
  // Resolves only when nothing holds the output open any more.
  const running = promisify(execFile)(process.execPath, ["--input-type=module", "--eval", daemon]);
  expect(await running).toMatchObject({ stdout: "" });
});

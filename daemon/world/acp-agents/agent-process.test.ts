import { tmpdir } from "node:os";
import { expect, onTestFinished, test, vi } from "vitest";
import { AgentProcess } from "./agent-process.ts";

test("what a program leaves running ends with it, and nothing is killed later: its number may be another program's", async () => {
  const kill = vi.spyOn(process, "kill");
  onTestFinished(() => kill.mockRestore());
  // The shell goes on when the one in the background has closed its output, and then has nothing more to do.
  const leftOver = "trap 'echo ended >&2; exit' TERM; exec >&-; sleep 60 & wait";
  const program = new AgentProcess({ command: ["sh", "-c", `: $( (${leftOver}) & )`], env: {} }, tmpdir());
  await expect.poll(() => program.errorOutput, { timeout: 9000 }).toBe("ended\n");
  await program.end();
  await program.findEnd();
  expect(kill.mock.calls.map(([, signal]) => signal)).toEqual(["SIGTERM", "SIGKILL"]);
});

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
  await program.explainEnd();
  expect(kill.mock.calls.map(([, signal]) => signal)).toEqual(["SIGTERM", "SIGKILL"]);
});

test.each([
  ["reads", "cat > /dev/null", true],
  ["ends before it has read", "sleep 0.1", false],
])("whether a long message has arrived is known of a program that %s", async (_, script, isTaken) => {
  const program = new AgentProcess({ command: ["sh", "-c", script], env: {} }, tmpdir());
  const message = { jsonrpc: "2.0" as const, method: "say", params: "long ".repeat(200_000) };
  program.stream.writable
    .getWriter()
    .write(message)
    .catch(() => {}); // It has ended.
  expect(await program.takesAll()).toBe(isTaken);
  await program.end();
});

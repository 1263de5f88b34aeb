import { tmpdir } from "node:os";
import { expect, onTestFinished, test, vi } from "vitest";
import { AgentProcess } from "./agent-process.ts";

test("a program that ended long ago is not killed: its number may be another program's by now", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  const kill = vi.spyOn(process, "kill");
  onTestFinished(() => {
    vi.useRealTimers();
    kill.mockRestore();
  });
  const program = new AgentProcess({ command: ["node", "--version"], env: {} }, tmpdir());
  await vi.waitFor(() => expect(vi.getTimerCount()).toBe(1), 9000);
  vi.advanceTimersByTime(60_000);
  await program.end();
  expect(kill).not.toHaveBeenCalled();
});

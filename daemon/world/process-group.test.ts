import { execFile } from "node:child_process";
import { mkdtemp, readFile, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { promisify } from "node:util";
import { expect, onTestFinished, test } from "vitest";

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

test.each([
  ["a project's command", "workspaces/start-command.ts", "module.startCommand(line, '/', breakDown)"],
  ["an agent's command", "acp-agents/agent-terminal.ts", "new module.AgentTerminal({ command: line }, '/', breakDown)"],
])("%s ends with a daemon that breaks down", async (_name, file, start) => {
  const folder = await mkdtemp(join(tmpdir(), "ruvak-"));
  onTestFinished(() => rm(folder, { recursive: true }));
  const pipe = join(folder, "pipe");
  const run = promisify(execFile);
  await run("mkfifo", [pipe]);
  // Resolves when the command, which holds the other end, is gone.
  const ended = readFile(pipe);
  const daemon = `
    import * as module from "${join(import.meta.dirname, file)}";
    const line = "exec 3> ${pipe}; echo At work; sleep 1000";
    const breakDown = () => { throw new Error("Broken down"); };
    ${start};`;
  await expect(run(process.execPath, ["--input-type=module", "--eval", daemon])).rejects.toThrow("Broken down");
  await ended;
});

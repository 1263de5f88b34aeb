/*
 * Runs small daemons from script text in Node processes of their own, and checks what becomes of
 * the programs they start. Whether these have ended shows in a pipe: reading it finishes only when
 * the last process that holds the other end is gone, so a survivor would make the test hang. The
 * last test uses up the open files instead and compares messages.
 */
import { execFile } from "node:child_process";
import { mkdtemp, readFile, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { promisify } from "node:util";
import { expect, onTestFinished, test } from "vitest";

test("what nobody has ended by then ends with the daemon", async () => {
  // `; true` keeps the shell from replacing itself with `sleep`, so there are two processes in the
  // group to end.
  const daemon = `
    import { spawn } from "node:child_process";
    import { endWithDaemon } from "${join(import.meta.dirname, "process-group.ts")}";
    endWithDaemon(spawn("sleep 1000; true", { shell: true, detached: true, stdio: "inherit" }));
    process.exit();`;
  // Resolves only when nothing holds the output open any more.
  const running = promisify(execFile)(process.execPath, ["--input-type=module", "--eval", daemon]);
  // That this resolves at all is the main check: a living `sleep` would hold the output open.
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
  // `exec 3>` waits until the read above has opened the pipe too. The `echo` comes after it, so
  // any output means that the command holds its end.
  const daemon = `
    import * as module from "${join(import.meta.dirname, file)}";
    const line = "exec 3> ${pipe}; echo At work; sleep 1000";
    const breakDown = () => { throw new Error("Broken down"); };
    ${start};`;
  await expect(run(process.execPath, ["--input-type=module", "--eval", daemon])).rejects.toThrow("Broken down");
  await ended;
});

/**
 * Has double quotes only, since the script stands between single quotes in the shell command
 * below.
 */
const importOf = (file: string) => `await import("${join(import.meta.dirname, file)}")`;

test("a daemon that can open no more files says so, and goes on", async () => {
  const daemon = `
    import { openSync } from "node:fs";
    const { startCommand } = ${importOf("workspaces/start-command.ts")};
    const { AgentTerminal } = ${importOf("acp-agents/agent-terminal.ts")};
    const { AgentProcess } = ${importOf("acp-agents/agent-process.ts")};
    const { diagnoseProgram } = ${importOf("agent-providers/diagnose-program.ts")};
    const program = { command: [process.execPath], env: {} };
    await diagnoseProgram(program);
    console.log("Ready");
    try { for (;;) openSync("/dev/null"); } catch {}
    const starts = [
      () => startCommand("true", "/", () => {}),
      () => new AgentTerminal({ command: "true" }, "/", () => {}),
      () => new AgentProcess(program, "/"),
      () => diagnoseProgram(program),
    ];
    const outcomes = [];
    for (const start of starts) outcomes.push(await Promise.try(start).then(() => "Started", ({ message }) => message));
    setImmediate(() => console.log(outcomes.join("\\n")));`;
  // `exec` hands the limit of 60 open files to the daemon, and the test's own process keeps its
  // limit.
  const shell = `ulimit -n 60; exec "${process.execPath}" --input-type=module --eval '${daemon}'`;
  const { stdout } = await promisify(execFile)("sh", ["-c", shell]);
  expect(stdout.trim().split("\n")).toEqual(["Ready", ...Array(4).fill(expect.stringContaining("as many files open"))]);
});

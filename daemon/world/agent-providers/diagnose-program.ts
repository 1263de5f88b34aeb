/*
 * Finds a program, runs it with --version and turns the outcome into lines for a person to read. A
 * missing program, a failed start and a forced end are all told as text.
 */
import { spawn } from "node:child_process";
import { endProcessGroup, endWithDaemon } from "../process-group.ts";
import { explainMissing, findInstalled, readProgramEnvironment, type AgentProgram } from "./agent-program.ts";

const longestAnswer = 10_000;
const longestLine = 200;

/** Starts the program, only to ask for its version. The report leaves out its environment, which may hold secrets. */
export async function diagnoseProgram(program: AgentProgram): Promise<string[]> {
  const path = findInstalled(program);
  if (!path) return [explainMissing(program)];
  const { version, end } = await askForVersion(path, program);
  return [`Program: ${path}`, `Version: ${version || "It did not say."}`, end];
}

function askForVersion(path: string, program: AgentProgram): Promise<{ version: string; end: string }> {
  return new Promise((resolve) => {
    const env = readProgramEnvironment(program);
    // Detached, it leads a process group of its own, so that what it starts can be ended with it.
    const child = spawn(path, ["--version"], { env, detached: true, stdio: ["ignore", "pipe", "ignore"] });
    endWithDaemon(child);
    // Close waits for the output too, which a process that the program started may still hold
    // open.
    const closed = new Promise((close) => child.on("close", close));
    const timer = setTimeout(() => void endProcessGroup(child, closed), longestAnswer);
    let output = "";
    child.stdout.setEncoding("utf8").on("data", (text: string) => {
      // Later pieces are read but dropped. The last one kept may go past the limit, hence the
      // slice at the end.
      if (output.length < longestLine) output += text;
    });
    // The first resolve counts, so a close that follows changes nothing.
    child.on("error", ({ message }) => resolve({ version: "", end: `It could not be started: ${message}` }));
    child.on("close", (code, signal) => {
      clearTimeout(timer);
      const [version = ""] = output.trim().split("\n");
      const end = code === null ? `It was ended by ${signal ?? "the system"}.` : `Exit code: ${code}`;
      resolve({ version: version.slice(0, longestLine), end });
    });
  });
}

import { spawn } from "node:child_process";
import { readdir, readFile } from "node:fs/promises";
import { join, resolve } from "node:path";
import type { Turn } from "../world/agents/turn.ts";
import type { Work } from "../world/agents/work.ts";

// What scripted agents do for real, in the folder that they work in.

/** Gives the file's text; nothing when it can't be read. */
export async function read(work: Work, filePath: string): Promise<string | undefined> {
  const { detail, error } = await work.call("Read", { type: "read", filePath }, async () => {
    await work.pause(500);
    return { detail: { type: "read", filePath, content: await readFile(resolve(work.cwd, filePath), "utf8") } };
  });
  return error ? undefined : detail.content;
}

/** Gives the lines that hold the text, with their places. */
export async function search(work: Work, query: string): Promise<string[]> {
  const detail = { type: "search" as const, query, toolName: "grep" as const, mode: "content" as const };
  const lines: string[] = [];
  await work.call("Grep", detail, async () => {
    const started = performance.now();
    await work.pause(700);
    for (const path of await listFiles(work.cwd)) {
      const text = await readFile(join(work.cwd, path), "utf8");
      text.split("\n").forEach((line, index) => {
        if (line.includes(query)) lines.push(`${path}:${index + 1}: ${line.trim()}`);
      });
    }
    const filePaths = [...new Set(lines.map((line) => line.split(":")[0]!))];
    const found = { content: lines.join("\n"), filePaths, numFiles: filePaths.length, numMatches: lines.length };
    return { detail: { ...detail, ...found, durationMs: Math.round(performance.now() - started) } };
  });
  return lines;
}

/** Replaces one stretch of a file. Tells whether it was there. */
export async function edit(turn: Turn, filePath: string, oldString: string, newString: string): Promise<boolean> {
  const detail = { type: "edit" as const, filePath, oldString, newString };
  const { error } = await turn.call("Edit", detail, async () => {
    await turn.pause(900);
    const text = await readFile(resolve(turn.cwd, filePath), "utf8");
    if (!text.includes(oldString)) return { detail, error: "The text to replace is not in the file." };
    await turn.writeFile(filePath, text.replace(oldString, () => newString));
    return { detail };
  });
  return !error;
}

export async function write(turn: Turn, filePath: string, content: string): Promise<void> {
  const detail = { type: "write" as const, filePath, content };
  await turn.call("Write", detail, async () => {
    await turn.pause(900);
    await turn.writeFile(filePath, content);
    return { detail };
  });
}

/** Runs one of the scripts' own commands, never a text from outside. */
export async function run(work: Work, command: string): Promise<{ output: string; exitCode: number | null }> {
  const start = { type: "shell" as const, command, cwd: work.cwd };
  const { detail } = await work.call("Bash", start, async (report) => {
    await work.pause(600);
    const env = { ...process.env, NO_COLOR: "1", FORCE_COLOR: undefined };
    const child = spawn(command, { shell: true, cwd: work.cwd, signal: work.signal, env });
    let output = "";
    const collect = (text: string) => {
      output += text;
      report({ ...start, output, exitCode: null });
    };
    for (const stream of [child.stdout, child.stderr]) stream.setEncoding("utf8").on("data", collect);
    const exitCode = await new Promise<number | null>((end, fail) => child.on("close", end).on("error", fail));
    const error = exitCode === 0 ? undefined : `The command ended with exit code ${exitCode}.`;
    return { detail: { ...start, output, exitCode }, error };
  });
  return { output: detail.output ?? "", exitCode: detail.exitCode ?? null };
}

/** The files that a person wrote. */
export async function listFiles(cwd: string): Promise<string[]> {
  const entries = await readdir(cwd, { recursive: true, withFileTypes: true });
  return entries
    .filter((entry) => entry.isFile())
    .map((entry) => join(entry.parentPath, entry.name).slice(cwd.length + 1))
    .filter((path) => !/(^|\/)(\.git|node_modules)(\/|$)/.test(path))
    .toSorted();
}

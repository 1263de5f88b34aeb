import { spawn } from "node:child_process";
import { readdir, readFile } from "node:fs/promises";
import { delimiter, dirname, join, resolve } from "node:path";
import type { Turn } from "../world/agents/turn.ts";
import type { Work } from "../world/agents/work.ts";
import { readCommandEnvironment } from "../world/command-environment.ts";

// What scripted agents do for real, in the folder that they work in.

/** What they say in place of it when they may only plan. */
export const onlyPlanned =
  "That is what I would do. In this mode I only plan, so I have changed nothing: choose another one, and tell me to go on.";

/** Gives the file's text; nothing when it can't be read. */
export async function read(work: Work, path: string): Promise<string | undefined> {
  const filePath = resolve(work.cwd, path);
  const { detail, error } = await work.call("Read", { type: "read", filePath }, async () => {
    await work.pause(1000);
    return { detail: { type: "read", filePath, content: await readFile(filePath, "utf8") } };
  });
  return error ? undefined : detail.content;
}

/** Gives the lines that hold the text, with their places. */
export async function search(work: Work, query: string): Promise<string[]> {
  const detail = { type: "search" as const, query, toolName: "grep" as const, mode: "content" as const };
  const lines: string[] = [];
  await work.call("Grep", detail, async () => {
    const started = performance.now();
    await work.pause(1300);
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

/** Replaces one stretch of a file, if the agent may. Tells whether that was done. */
export async function edit(turn: Turn, path: string, oldString: string, newString: string): Promise<boolean> {
  const filePath = resolve(turn.cwd, path);
  const detail = { type: "edit" as const, filePath, oldString, newString };
  if (!(await turn.mayEdit({ name: "Edit", title: `Change ${path}?`, detail }))) return false;
  const { error } = await turn.call("Edit", detail, async () => {
    await turn.pause(1500);
    const text = await readFile(filePath, "utf8");
    if (!text.includes(oldString)) return { detail, error: "The text to replace is not in the file." };
    await turn.writeFile(
      filePath,
      text.replace(oldString, () => newString),
    );
    return { detail };
  });
  return !error;
}

/** Writes a file, if the agent may. */
export async function write(turn: Turn, path: string, content: string): Promise<void> {
  const filePath = resolve(turn.cwd, path);
  const detail = { type: "write" as const, filePath, content };
  if (!(await turn.mayEdit({ name: "Write", title: `Write ${path}?`, detail }))) return;
  await turn.call("Write", detail, async () => {
    await turn.pause(1500);
    await turn.writeFile(filePath, content);
    return { detail };
  });
}

/** The app's own Node is there for sure, and can run all tests of a project in one process. */
function withOwnNode(): NodeJS.ProcessEnv {
  const env = readCommandEnvironment();
  const path = Object.keys(env).find((name) => /^path$/i.test(name)) ?? "PATH";
  const folders = [dirname(process.execPath), env[path]].join(delimiter);
  return { ...env, [path]: folders, NODE_OPTIONS: "--test-isolation=none", NO_COLOR: "1", FORCE_COLOR: undefined };
}

/** Runs one of the scripts' own commands, never a text from outside. */
export async function run(work: Work, command: string): Promise<{ output: string; exitCode: number | null }> {
  const start = { type: "shell" as const, command, cwd: work.cwd };
  const { detail } = await work.call("Bash", start, async (report) => {
    await work.pause(1200);
    const child = spawn(command, { shell: true, cwd: work.cwd, signal: work.signal, env: withOwnNode() });
    let output = "";
    const exitCode = await new Promise<number | null>((end, fail) => {
      const collect = (text: string) => {
        if (work.signal.aborted) return;
        output += text;
        try {
          report({ ...start, output, exitCode: null });
        } catch (error) {
          // The disk may be full. Thrown from here, it would end the daemon.
          child.kill();
          fail(error);
        }
      };
      child.on("close", end).on("error", fail); // First, since there are no streams where no file can be opened.
      for (const stream of [child.stdout, child.stderr]) stream.setEncoding("utf8").on("data", collect);
    });
    const error = exitCode === 0 ? undefined : `The command ended with exit code ${exitCode}.`;
    return { detail: { ...start, output, exitCode }, error };
  });
  return { output: detail.output ?? "", exitCode: detail.exitCode ?? null };
}

const mostFiles = 2000;
const textFile = /\.([cm]?[jt]sx?|css|go|html|java|json|md|py|rb|rs|svg|txt|ya?ml)$/;

/** The texts that a person wrote, by their paths. Of a very large project, some of them. */
export async function listFiles(cwd: string): Promise<string[]> {
  const files: string[] = [];
  const folders = [""];
  for (let folder = folders.shift(); folder !== undefined && files.length < mostFiles; folder = folders.shift()) {
    for (const entry of await readdir(join(cwd, folder), { withFileTypes: true })) {
      const path = join(folder, entry.name);
      if (entry.isFile() && textFile.test(path)) files.push(path);
      if (entry.isDirectory() && !/^(\.|node_modules$)/.test(entry.name)) folders.push(path);
    }
  }
  return files.toSorted();
}

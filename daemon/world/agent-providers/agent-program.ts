import { accessSync, constants, statSync } from "node:fs";
import { basename, delimiter, join, resolve } from "node:path";
import { readCommandEnvironment } from "../command-environment.ts";

/** The program of this machine that a provider's agents run as. */
export interface AgentProgram {
  /** The program and its arguments. No shell ever reads them. */
  command: readonly string[];
  /** What it gets besides the environment of the user's own programs. */
  env: Readonly<Record<string, string>>;
}

export function readProgramEnvironment({ env }: AgentProgram): NodeJS.ProcessEnv {
  return { ...readCommandEnvironment(), ...env };
}

/** Where the machine has the program, if it could be started. It is not run for that. */
export function findInstalled(program: AgentProgram): string | undefined {
  const [name = ""] = program.command;
  const environment = readProgramEnvironment(program);
  const endings = process.platform === "win32" ? (environment["PATHEXT"] ?? ".EXE").split(";") : [""];
  const folders = (environment["PATH"] ?? "").split(delimiter);
  const paths = /[/\\]/.test(name)
    ? [resolve(name)]
    : folders.flatMap((folder) => endings.map((ending) => join(folder, name + ending)));
  return paths.find(isProgram);
}

function isProgram(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return statSync(path).isFile();
  } catch {
    return false;
  }
}

/** Whether the program has this in its name, or another one that it is to start. Folders can be called anything. */
export const isCalled = ({ command }: AgentProgram, name: string): boolean =>
  command.some((part) => basename(part).toLowerCase().includes(name));

/** As a person would type it. */
export function writeCommandLine(command: readonly string[]): string {
  return command.map((part) => (/^[\w@%+=:,./-]+$/.test(part) ? part : `'${part.replaceAll("'", "'\\''")}'`)).join(" ");
}

/** Splits a typed command at its blanks. Quotes hold a part together; nothing else has a meaning. */
export function splitCommandLine(line: string): string[] {
  const parts = line.match(/(?:"[^"]*"|'[^']*'|[^\s"'])+/g) ?? [];
  return parts.map((part) => part.replaceAll(/"([^"]*)"|'([^']*)'/g, (_, inDouble, inSingle) => inDouble ?? inSingle));
}

export function explainMissing({ command: [name] }: AgentProgram): string {
  return `There is no program "${name}" on this machine. Install it, so that typing ${name} in a terminal starts it.`;
}

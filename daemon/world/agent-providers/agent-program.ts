import { accessSync, constants, statSync } from "node:fs";
import { delimiter, join, resolve } from "node:path";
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

/** Whether the machine has the program, so that it could be started. */
export function isInstalled(program: AgentProgram): boolean {
  const [name = ""] = program.command;
  const environment = readProgramEnvironment(program);
  if (/[/\\]/.test(name)) return isProgram(resolve(name));
  const endings = process.platform === "win32" ? (environment["PATHEXT"] ?? ".EXE").split(";") : [""];
  const folders = (environment["PATH"] ?? "").split(delimiter);
  return folders.some((folder) => endings.some((ending) => isProgram(join(folder, name + ending))));
}

function isProgram(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return statSync(path).isFile();
  } catch {
    return false;
  }
}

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

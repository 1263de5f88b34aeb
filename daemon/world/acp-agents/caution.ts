import { existsSync } from "node:fs";
import { basename, isAbsolute, join } from "node:path";
import type { AgentProgram } from "../agent-providers/agent-program.ts";

/** How an agent's program is had to take up nothing that a folder has for it: tools, plugins, hooks and instructions. */
export interface Caution {
  /** As it is to be started. */
  program: AgentProgram;
  /** Only Claude knows this, and is told it with each session. */
  settingSources?: readonly string[];
}

type Switch = (program: AgentProgram, folder: string) => Caution;

const claude: Switch = (program) => ({ program, settingSources: ["user"] });

/**
 * Its person may trust the whole project. Instructions it would take from any folder, and it can leave out the folder's skills
 * only with all others.
 */
const codex: Switch = ({ command, ...rest }, folder) => {
  // TOML writes a text as JSON does, but for one sign.
  const name = JSON.stringify(folder).replaceAll("\u007f", String.raw`\u007f`);
  const instructions = ["project_doc_max_bytes=0", "skills.include_instructions=false"];
  const settings = [`projects={${name}={trust_level="untrusted"}}`, ...instructions];
  return { program: { ...rest, command: [...command, ...settings.flatMap((setting) => ["-c", setting])] } };
};

/** For Gemini: has it ask which folders its person trusts, also where that was switched off. */
const askingSettings = join(import.meta.dirname, "gemini-settings.json");
/** Where an organisation has its own for the whole machine, which have to stay. */
const machineSettings = [
  "/etc/gemini-cli/settings.json",
  "/Library/Application Support/GeminiCli/settings.json",
  String.raw`C:\ProgramData\gemini-cli\settings.json`,
];

/** Versions before September 2026 don't know the first of these. They get an empty list of trusted folders. */
const gemini: Switch = ({ env, ...rest }) => {
  const trust = {
    GEMINI_CLI_TRUST_WORKSPACE: "false",
    GEMINI_CLI_TRUSTED_FOLDERS_PATH: join(askingSettings, "none"), // Below a file there is nothing.
    ...(!machineSettings.some((file) => existsSync(file)) && { GEMINI_CLI_SYSTEM_SETTINGS_PATH: askingSettings }),
  };
  return { program: { ...rest, env: { ...env, ...trust } } };
};

const switches: ReadonlyMap<string, Switch> = new Map([
  ["claude-agent-acp", claude],
  ["claude-code-acp", claude],
  ["codex-acp", codex],
  ["gemini", gemini],
  ["gemini-cli", gemini],
]);

/**
 * For a stranger's folder, by its real path. Nothing for a program that has no switch for this, or isn't known. `npx` and its
 * like are none of these: they take the package that they are to run from the folder itself, if it is there.
 */
export function findCaution(program: AgentProgram, folder: string): Caution | undefined {
  const [path = ""] = program.command;
  const name = basename(path);
  const isFolders = name !== path && !isAbsolute(path);
  return isFolders ? undefined : switches.get(name.replace(/\.(cmd|exe)$/i, ""))?.(program, folder);
}

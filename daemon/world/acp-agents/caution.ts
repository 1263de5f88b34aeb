import { existsSync, readFileSync, realpathSync } from "node:fs";
import { basename, isAbsolute, join } from "node:path";
import { findInstalled, readProgramEnvironment, type AgentProgram } from "../agent-providers/agent-program.ts";

/** How an agent's program is had to take up nothing that a folder has for it: tools, plugins, hooks and instructions. */
export interface Caution {
  /** As it is to be started. */
  program: AgentProgram;
  /** Only Claude knows this, and is told it with each session. */
  settingSources?: readonly string[];
}

type Switch = (program: AgentProgram, folder: string) => Caution | undefined;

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

/** Have Gemini ask which folders its person trusts, also where that was switched off. */
const askingSettings = join(import.meta.dirname, "gemini-settings.json");
const settingsVariable = "GEMINI_CLI_SYSTEM_SETTINGS_PATH";
/** An organisation's, for the whole machine. */
const machineSettings = [
  "/etc/gemini-cli/settings.json",
  "/Library/Application Support/GeminiCli/settings.json",
  String.raw`C:\ProgramData\gemini-cli\settings.json`,
];

/**
 * Versions before 0.57 don't know the first of these variables. They are to ask, and find an empty list of trusted folders;
 * but an organisation's settings have to stay. Most of those before 0.40 trust every folder, since nobody sits at a terminal
 * of theirs.
 */
const gemini: Switch = (program) => {
  const places = [readProgramEnvironment(program)[settingsVariable] ?? "", ...machineSettings];
  const isManaged = places.some((file) => existsSync(file));
  if (readGeminiVersion(program) < (isManaged ? 57 : 40)) return undefined;
  const trust = {
    GEMINI_CLI_TRUST_WORKSPACE: "false",
    GEMINI_CLI_TRUSTED_FOLDERS_PATH: join(askingSettings, "none"), // Below a file there is nothing.
    ...(!isManaged && { [settingsVariable]: askingSettings }),
  };
  return { program: { ...program, env: { ...program.env, ...trust } } };
};

/** Of "0.56.0" the 56, as its package has it. What was installed in another way than by npm counts as new. */
function readGeminiVersion(program: AgentProgram): number {
  try {
    const description = readFileSync(join(realpathSync(findInstalled(program)!), "../../package.json"), "utf8");
    return Number(/"version": "0\.(\d+)/.exec(description)![1]);
  } catch {
    return Infinity;
  }
}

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

import { execFile } from "node:child_process";
import { existsSync } from "node:fs";
import { rm } from "node:fs/promises";
import { homedir } from "node:os";
import { join } from "node:path";
import { promisify } from "node:util";
import { toErrorMessage } from "../../../src/base/error-message.ts";
import { createSerialQueue } from "../../../src/base/serial-queue.ts";
import { findInstalled } from "../agent-providers/agent-program.ts";
import { findOpenCodeFolder } from "../agent-providers/opencode-folder.ts";
import { readCommandEnvironment } from "../command-environment.ts";
import type { DaemonConfig } from "../daemon-config.ts";
import { readTextFile, replaceTextFile } from "../text-file.ts";

const ownFolder = join(import.meta.dirname, "../../terminal-plugins");
/** In milliseconds. */
const longestSearch = 20_000;

interface TerminalPlugin {
  /** The agent's program, which has the same name as its provider. */
  program: string;
  own: string;
  /** Where the agent looks for plugins. */
  path: string;
  /** Why it would do harm there. */
  findHindrance?: () => Promise<string | undefined>;
}

function listPlugins(): TerminalPlugin[] {
  const environment = readCommandEnvironment();
  const openCode = environment["OPENCODE_CONFIG_DIR"] || findOpenCodeFolder(environment);
  const pi = environment["PI_CODING_AGENT_DIR"] || join(homedir(), ".pi/agent");
  return [
    {
      program: "opencode",
      own: "opencode.js",
      path: join(openCode, "plugins/ruvak-terminal.js"),
      findHindrance: () => findMissingPackage(openCode),
    },
    { program: "pi", own: "pi.ts", path: join(pi, "extensions/ruvak-terminal.ts") },
  ];
}

const openCodePackage = "@opencode-ai/plugin";

/**
 * With its first plugin OpenCode fetches this package. Where it can't, it tries that for more than a minute at every
 * start, before an empty screen.
 */
async function findMissingPackage(folder: string): Promise<string | undefined> {
  if (existsSync(join(folder, "node_modules", openCodePackage))) return undefined;
  const isWindows = process.platform === "win32";
  const options = { timeout: longestSearch, env: readCommandEnvironment(), shell: isWindows };
  const asked = promisify(execFile)("npm", ["view", openCodePackage, "version"], options);
  return asked.then(
    () => undefined,
    () => `it would have to fetch ${openCodePackage} first, which npm can't find from here`,
  );
}

/**
 * OpenCode and Pi don't tell their terminal how they are by themselves. As long as the host's settings want to know, a
 * file for each, which is wholly ours, has them do so.
 */
export class TerminalPlugins {
  readonly #config: DaemonConfig;
  readonly #inTurn = createSerialQueue();
  /** By program: what kept its file from its place. */
  readonly #hindrances = new Map<string, string>();

  constructor(config: DaemonConfig) {
    this.#config = config;
    let isWanted = config.value.enableTerminalAgentHooks;
    config.changes.add(({ enableTerminalAgentHooks }) => {
      if (isWanted === enableTerminalAgentHooks) return;
      isWanted = enableTerminalAgentHooks;
      this.#settle();
    });
    if (isWanted) this.#settle();
  }

  /** Resolves when the files are as the settings want them, as far as that can be. */
  get settled(): Promise<void> {
    return this.#inTurn(async () => {});
  }

  /** Lines for people who miss what this provider's agents should tell their terminals. */
  explainSilence(provider: string): string[] {
    const hindrance = this.#hindrances.get(provider);
    if (hindrance === undefined || !this.#config.value.enableTerminalAgentHooks) return [];
    return [
      `In terminals it won't say how it is: ${hindrance}`,
      'To try that again, switch "Enable terminal agent hooks" off and on.',
    ];
  }

  #settle(): void {
    const place = (plugin: TerminalPlugin) =>
      this.#place(plugin).catch((error: unknown) => {
        this.#hindrances.set(plugin.program, toErrorMessage(error));
        console.error("[TerminalPlugins]", error);
      });
    void this.#inTurn(() => Promise.all(listPlugins().map(place)));
  }

  async #place({ program, own, path, findHindrance }: TerminalPlugin): Promise<void> {
    this.#hindrances.delete(program);
    const isWanted = () => this.#config.value.enableTerminalAgentHooks;
    if (!isWanted()) return rm(path, { force: true });
    if (!findInstalled({ command: [program], env: {} })) return;
    const text = (await readTextFile(join(ownFolder, own)))!;
    if ((await readTextFile(path)) === text) return;
    const hindrance = await findHindrance?.();
    if (hindrance) {
      this.#hindrances.set(program, hindrance);
      console.warn(`[TerminalPlugins] ${program} won't say how it is: ${hindrance}.`);
    } else if (isWanted()) await replaceTextFile(path, text);
  }
}

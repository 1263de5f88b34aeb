import type { AgentSessionConfig } from "../../../src/protocol/agent-session-config.ts";

type ToolServers = NonNullable<AgentSessionConfig["mcpServers"]>;

/** What Claude fills in from its environment. */
const reference = /(\$\{[^}]+\})/;

/**
 * Texts that only the agent's own user may read. Claude's adapter hands the tool servers on to Claude as an argument, and
 * any user of the machine can read the arguments of all programs. So Claude is told names in place of the texts, which it
 * finds in its environment.
 */
export class HiddenTexts {
  /** By name. The program has to be started with them. */
  readonly env: Record<string, string> = {};
  readonly #others: NodeJS.ProcessEnv;

  /** The others are what the program has in its environment besides. */
  constructor(others: NodeJS.ProcessEnv) {
    this.#others = others;
  }

  /** Gives what Claude is told instead. What it is to fill in by this text itself, it still does. */
  hide(text: string): string {
    const parts = text.split(reference);
    return parts.map((part, index) => (part && index % 2 === 0 ? this.#keep(part) : part)).join("");
  }

  /** Their commands stay as they are: these are seen anyway once they run. */
  hideServers(servers: ToolServers = {}): ToolServers {
    const hideEach = (texts: Record<string, string> = {}) =>
      Object.fromEntries(Object.entries(texts).map(([name, text]) => [name, this.hide(text)]));
    const hidden = Object.entries(servers).map(([name, server]) =>
      server.type === "stdio"
        ? [name, { ...server, env: hideEach(server.env) }]
        : [name, { ...server, url: this.hide(server.url), headers: hideEach(server.headers) }],
    );
    return Object.fromEntries(hidden);
  }

  #keep(text: string): string {
    let number = 1;
    while (`AGENT_TEXT_${number}` in this.env || `AGENT_TEXT_${number}` in this.#others) number += 1;
    const name = `AGENT_TEXT_${number}`;
    this.env[name] = text;
    return `\${${name}}`;
  }
}

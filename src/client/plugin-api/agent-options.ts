import type { AgentSessionConfig } from "../../protocol/agent-session-config.ts";
import type { AgentCreateOptions } from "../creations/creation-options.ts";

/** A provider and its model in one text, as plugins write it: "codex/gpt-5". */
export function parseProviderModel(text: string): { provider: string; model: string } {
  const slash = text.indexOf("/");
  if (slash <= 0 || slash === text.length - 1) throw new Error('Expected config.provider in "provider/model" format');
  return { provider: text.slice(0, slash), model: text.slice(slash + 1) };
}

type Config = Omit<Partial<AgentSessionConfig>, "provider" | "model" | "cwd" | "title" | "providerOptions"> & {
  /** With the model: "provider/model". */
  provider: string;
  /** The provider's own options. */
  options?: AgentSessionConfig["providerOptions"];
};

type Further = Omit<
  AgentCreateOptions,
  keyof AgentSessionConfig | "config" | "workspaceId" | "callerAgentId" | "initialPrompt"
>;

/** How plugins describe a new agent. */
export type RuvakAgentOptions = Further & {
  config: Config;
  /** The folder that it works in; a workspace brings its own, and a new one that of its source. */
  cwd?: string;
  /** The agent that it works for. */
  parent?: string | { id: string };
  title?: string;
  /** The first message to the agent. */
  prompt?: string;
};

/** As the daemon wants it. `binding` is the workspace that the agent belongs to. */
export function toDaemonAgentCreateOptions(
  { config, cwd, parent, title, prompt, ...further }: RuvakAgentOptions,
  binding?: { workspaceId: string; cwd: string },
): AgentCreateOptions {
  const { provider, options, ...rest } = config;
  return {
    ...further,
    config: {
      ...rest,
      ...parseProviderModel(provider),
      cwd: binding?.cwd ?? cwd,
      ...(title !== undefined && { title }),
      ...(options !== undefined && { providerOptions: options }),
    },
    ...(binding && { workspaceId: binding.workspaceId }),
    ...(parent !== undefined && { callerAgentId: typeof parent === "string" ? parent : parent.id }),
    ...(prompt !== undefined && { initialPrompt: prompt }),
  };
}

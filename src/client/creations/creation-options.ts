import { AgentSessionConfigSchema, type AgentSessionConfig } from "../../protocol/agent-session-config.ts";
import type { CreationSnapshot } from "../../protocol/creation-records.ts";
import type { FieldsOf } from "../message-types.ts";

export type CreationObserver = (creation: CreationSnapshot) => void;

interface CreationCallOptions {
  requestId?: string | undefined;
  /** Hears how far the creation has come, each step once. */
  onEvent?: CreationObserver | undefined;
  /** Aborting gives the creation up: the daemon is not asked for it again, but may still finish what it has begun. */
  signal?: AbortSignal | undefined;
}

/** What a new agent is made with; its configuration stands beside the rest, in `config`, or in both. */
export type AgentCreateOptions = CreationCallOptions &
  Partial<AgentSessionConfig> &
  FieldsOf<"agent.create.request", "config" | "subscribe"> & { config?: Partial<AgentSessionConfig> | undefined };

/** With a configuration that is complete. */
export type ResolvedAgentOptions = AgentCreateOptions & { config: AgentSessionConfig };

/** What a new workspace is made from, and its first agent. */
export type WorkspaceCreateOptions<Agent = AgentCreateOptions> = CreationCallOptions &
  FieldsOf<"workspace.create.request", "agent" | "subscribe"> & { agent?: Agent | undefined };

/** The configuration of a new agent; where it stands twice, `config` holds. */
export function resolveAgentConfig(options: AgentCreateOptions): AgentSessionConfig {
  const config = { ...options, ...options.config };
  if (!config.provider || !config.cwd) throw new Error("createAgent requires provider and cwd");
  return AgentSessionConfigSchema.parse(config);
}

import { createContext, use } from "react";
import type { DaemonClient } from "@/client/daemon-client";
import type { AgentCapabilityFlags } from "@/protocol/agent-records";
import type { StreamItem } from "@/session/timeline/stream-item";
import type { useForkAgent } from "../../fork/use-fork-agent";
import type { RowMemory } from "../../row-memory";

/** What the rows of one conversation know of it. */
export interface StreamOwner {
  serverId: string;
  agentId: string;
  client: DaemonClient | null;
  cwd: string;
  capabilities: AgentCapabilityFlags | undefined;
  autoExpandReasoning: boolean;
  /** Whether the end of the conversation is what the session holds, so that a growing row can read it there. */
  isLive: boolean;
  /** Messages from here that are still on their way, by the ids that they were given here. */
  pendingMessageIds: ReadonlySet<string>;
  memory: RowMemory;
  openFilePath: (path: string) => void;
  /** Goes on from here in a new draft. Null where the conversation is only looked at. */
  fork: ReturnType<typeof useForkAgent> | null;
  /** The whole answer that ends with this text, as markdown. */
  readAnswer: (item: StreamItem) => string;
}

export const StreamOwnerContext = createContext<StreamOwner | null>(null);

export function useStreamOwner(): StreamOwner {
  const owner = use(StreamOwnerContext);
  if (!owner) throw new Error("A conversation's rows must stand within its StreamOwnerContext");
  return owner;
}

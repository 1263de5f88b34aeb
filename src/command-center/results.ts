import type { AggregatedAgent } from "@/host-runtime/across-hosts/aggregated-agents";
import type { CommandCenterContribution } from "@/ui/commands/command-center-registry";
import type { CommandCenterScore } from "./ranking";

interface Result {
  /** Unique among all results. */
  id: string;
  run: () => void;
}

export interface WorkspaceResult extends Result {
  kind: "workspace";
  title: string;
  subtitle: string;
  changeRequestNumber: number | null;
}

export interface AgentResult extends Result {
  kind: "agent";
  agent: AggregatedAgent;
  title: string;
  subtitle: string;
}

export interface FileResult extends Result {
  kind: "file";
  filePath: string;
  title: string;
  /** The directory, empty at the top. */
  subtitle: string;
}

export interface ContributionResult extends Result {
  kind: "contribution";
  contribution: CommandCenterContribution;
  /** Only once something has been typed. */
  score?: CommandCenterScore;
}

/** Something that can be chosen in the command center. */
export type CommandCenterResult = WorkspaceResult | AgentResult | FileResult | ContributionResult;

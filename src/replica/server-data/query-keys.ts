// The keys under which the query cache holds what hosts were asked for: the family first, and then the host. Readers
// may add elements of their own at the end; what refreshes a family, a host or a checkout goes by how the keys begin.

import type { CheckoutDiffCompare } from "@/protocol/checkout-records";
import type { DraftCommandConfig } from "@/protocol/provider-messages";
import { normalizeWorkspacePath } from "@/session/workspace-identity";

export const checkoutStatusQueryKey = (serverId: string, cwd: string) => ["checkoutStatus", serverId, cwd] as const;

export const checkoutDiffQueryKey = (
  serverId: string,
  cwd: string,
  mode: CheckoutDiffCompare["mode"],
  baseRef?: string | null,
  ignoreWhitespace?: boolean,
) => ["checkoutDiff", serverId, cwd, mode, baseRef ?? "", ignoreWhitespace === true] as const;

export const checkoutPrStatusQueryKey = (serverId: string, cwd: string) => ["checkoutPrStatus", serverId, cwd] as const;

export const checkoutCommitsQueryKey = (serverId: string, cwd: string) => ["checkoutCommits", serverId, cwd] as const;

export const checkoutCommitFileDiffQueryKey = (serverId: string, cwd: string, sha: string, path: string) =>
  ["checkoutCommitFileDiff", serverId, cwd, sha, path] as const;
/** In milliseconds: how long a commit's file diff is kept once it is no longer shown. */
export const COMMIT_FILE_DIFF_STALE_TIME = 300_000;

interface Checkout {
  serverId: string;
  cwd: string;
}

export const branchSuggestionsQueryKey = ({
  serverId,
  cwd,
  query,
  limit,
}: Checkout & { query: string; limit: number }) => ["branchSuggestions", serverId, cwd, query, limit] as const;

export const prPaneTimelineQueryKey = ({ serverId, cwd, prNumber }: Checkout & { prNumber: number | null }) =>
  ["prPaneTimeline", serverId, cwd, prNumber] as const;

export const prPanePipelineQueryKey = ({
  serverId,
  cwd,
  pipelineId,
  changeRequestNumber,
}: Checkout & { pipelineId: number | null; changeRequestNumber: number | null }) =>
  ["prPanePipeline", serverId, cwd, pipelineId, changeRequestNumber] as const;

export const agentCommandsQueryRoot = (serverId: string) => ["agentCommands", serverId] as const;

/** Begins the keys of all commands that agents yet to be made in a directory would have. */
export const draftAgentCommandsCheckoutScope = ({ serverId, cwd }: Checkout) =>
  [...agentCommandsQueryRoot(serverId), "draft", "cwd", normalizeWorkspacePath(cwd) ?? ""] as const;

/** The commands of an agent, or those that it would have. */
export function agentCommandsQueryKey({
  serverId,
  agentId,
  draftConfig,
}: {
  serverId: string;
  agentId: string;
  draftConfig?: DraftCommandConfig;
}) {
  if (!draftConfig) return [...agentCommandsQueryRoot(serverId), "session", agentId] as const;
  const { cwd, provider, modeId, model, thinkingOptionId, featureValues } = draftConfig;
  return [
    ...draftAgentCommandsCheckoutScope({ serverId, cwd }),
    ...(["provider", provider, "mode", modeId ?? null, "model", model ?? null] as const),
    ...(["thinking", thinkingOptionId ?? null, "features", featureValues ?? null] as const),
  ] as const;
}

export const agentHistoryQueryKey = (serverId: string) => ["agentHistory", serverId] as const;

/** Begins the keys of the histories that join several hosts. */
export const allAgentHistoryQueryRootKey = () => ["allAgentHistory"] as const;
export const allAgentHistoryQueryKey = (serverIds: readonly string[]) =>
  [...allAgentHistoryQueryRootKey(), ...serverIds.toSorted()] as const;

export const projectConfigQueryKey = (serverId: string, repoRoot: string) =>
  ["project-config", serverId, repoRoot] as const;

export const daemonConfigQueryKey = (serverId: string) => ["daemon-config", serverId] as const;
export const daemonPairingOfferQueryKey = (serverId: string) => ["daemon-pairing-offer", serverId] as const;

export const providersSnapshotQueryRoot = (serverId: string) => ["providersSnapshot", serverId] as const;
/** Without a directory: what the host offers in its home. */
export function providersSnapshotQueryKey(serverId: string, cwd: string | null | undefined) {
  const directory = normalizeWorkspacePath(cwd);
  const scope = directory ? (["cwd", directory] as const) : (["home"] as const);
  return [...providersSnapshotQueryRoot(serverId), ...scope] as const;
}

/** Begins the keys of the schedules of all hosts. */
export const schedulesQueryBaseKey = ["schedules"] as const;

/*
 * Sorts tabs that are to close together by what closing does to each, and words the question put
 * to the person beforehand. `classifyBulkClosableTabs` makes the groups, and the message is chosen
 * from their sizes alone. Nothing is closed here.
 */
import type { TFunction } from "i18next";
import type { CloseAgentTabPolicy } from "@/session/workspace-agents";
import type { WorkspaceTabTarget } from "@/session/workspace-tabs/workspace-tab-target";

export interface ClosableTab {
  tabId: string;
  target: WorkspaceTabTarget;
}

/** Tabs that close together, by what closing one means. */
export interface BulkCloseGroups {
  archiveAgentTabs: { tabId: string; agentId: string }[];
  /** Tabs of agents that are not archived. */
  layoutOnlyAgentTabs: { tabId: string; agentId: string }[];
  terminalTabs: { tabId: string; terminalId: string }[];
  otherTabs: ClosableTab[];
}

/**
 * Each tab lands in exactly one group, and keeps its order there. `getPolicy` is asked only about
 * agents.
 */
export function classifyBulkClosableTabs(
  tabs: readonly ClosableTab[],
  getPolicy: (agentId: string) => CloseAgentTabPolicy,
): BulkCloseGroups {
  const groups: BulkCloseGroups = { archiveAgentTabs: [], layoutOnlyAgentTabs: [], terminalTabs: [], otherTabs: [] };
  for (const { tabId, target } of tabs) {
    const policy = target.kind === "agent" ? getPolicy(target.agentId) : "close-only";
    // An agent's tab with the policy "close-only" goes on to `otherTabs`, with its whole target.
    if (target.kind === "agent" && policy !== "close-only") {
      const { agentId } = target;
      // Whatever is not "layout-only" here gets archived, so a new policy would land there too
      // unless handled first.
      (policy === "layout-only" ? groups.layoutOnlyAgentTabs : groups.archiveAgentTabs).push({ tabId, agentId });
    } else if (target.kind === "terminal") groups.terminalTabs.push({ tabId, terminalId: target.terminalId });
    else groups.otherTabs.push({ tabId, target });
  }
  return groups;
}

/** Says what will happen, in one sentence for all of them. */
export function buildBulkCloseConfirmationMessage(groups: BulkCloseGroups, t: TFunction): string {
  const agents = groups.archiveAgentTabs.length;
  const terminals = groups.terminalTabs.length;
  // Agents that stay unarchived count as plain tabs. Two agents to archive, one layout-only agent,
  // one terminal and one other tab give agents 2, terminals 1, tabs 2, and so the message for all
  // three.
  const tabs = groups.layoutOnlyAgentTabs.length + groups.otherTabs.length;
  const counts = { agents, terminals, tabs };
  if (agents && terminals) {
    return tabs
      ? t("workspace.tabs.confirmations.bulk.all", counts)
      : t("workspace.tabs.confirmations.bulk.agentsAndTerminals", counts);
  }
  if (terminals) {
    return tabs
      ? t("workspace.tabs.confirmations.bulk.terminalsAndTabs", counts)
      : t("workspace.tabs.confirmations.bulk.terminals", counts);
  }
  if (agents && tabs) return t("workspace.tabs.confirmations.bulk.agentsAndTabs", counts);
  // Only one kind is left at this point. Empty groups also end here, with the message for tabs and
  // a count of 0.
  return agents
    ? t("workspace.tabs.confirmations.bulk.agents", counts)
    : t("workspace.tabs.confirmations.bulk.tabs", counts);
}

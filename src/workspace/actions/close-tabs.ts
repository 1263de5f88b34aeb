import type { TFunction } from "i18next";
import { DaemonRpcError } from "@/client/errors";
import { confirmDialog } from "@/device/confirm-dialog";
import { confirmWithoutSaving } from "@/panels/panes/confirm-without-saving";
import { isUnsavedTab } from "@/panels/panes/is-unsaved-tab";
import { getOrCreateClientId } from "@/host-runtime/clients/client-identity";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { getOpenAgentTabLabel } from "@/protocol/agent-labels";
import { archiveAgent } from "@/replica/directory/archive-agent";
import { getDraftStore } from "@/session/drafts/draft-store";
import { requireClient } from "@/session/require-client";
import { findAgent } from "@/session/session-selectors";
import { sessionStore } from "@/session/session-store";
import { resolveCloseAgentTabPolicy } from "@/session/workspace-agents";
import { buildDraftWorkspaceAttachmentScopeKey } from "@/session/workspace-attachments/scope-key";
import { workspaceAttachmentsStore } from "@/session/workspace-attachments/workspace-attachments-store";
import { buildWorkspaceKey, type WorkspacePlace } from "@/session/workspace-identity";
import { selectExplorerSidebarPaneId } from "@/session/workspace-layout/explorer-pane";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import { canDismissPaneInLayout, findPaneById, findTab } from "@/session/workspace-layout/layout";
import { buildDraftStoreKey } from "@/session/workspace-tabs/draft-keys";
import { buildBulkCloseConfirmationMessage, classifyBulkClosableTabs, type ClosableTab } from "./bulk-close";

export interface TabCloserDeps {
  place: WorkspacePlace;
  t: TFunction;
  showError: (message: string) => void;
  /** Ends a terminal on its host, and takes it off the list at once. */
  killTerminal: (terminalId: string) => void;
  /** Takes them off the list, since they are about to be ended. */
  forgetTerminals: (terminalIds: readonly string[]) => void;
  /** Asks the host anew which terminals there are. */
  refetchTerminals: () => void;
  /** Called with the tabs that are being closed, each time they change. */
  onClosingChange: (tabIds: ReadonlySet<string>) => void;
}

const layouts = () => getWorkspaceLayoutStore().getState();
const drafts = () => getDraftStore().getState();
/** Where what the draft goes on from is held. */
const scopeOf = ({ draftId }: { draftId: string }) => ({ scopeKey: buildDraftWorkspaceAttachmentScopeKey(draftId) });

/** Every way in which tabs close. What runs or is not saved is never lost unasked. */
export function createTabCloser(deps: TabCloserDeps) {
  const { place, t, showError } = deps;
  const { serverId } = place;
  const workspaceKey = buildWorkspaceKey(place);
  const closing = new Set<string>();

  /** One at a time for each tab: a second click during a question does nothing. */
  async function guard(tabId: string, close: () => Promise<void> | void): Promise<void> {
    if (closing.has(tabId)) return;
    closing.add(tabId);
    deps.onClosingChange(new Set(closing));
    try {
      await close();
    } finally {
      closing.delete(tabId);
      deps.onClosingChange(new Set(closing));
    }
  }

  function removeTab({ tabId, target }: ClosableTab): void {
    if (target.kind === "agent") {
      layouts().unpinAgent(workspaceKey, target.agentId);
      // Else the tab would come back by itself while the host still lists the agent.
      layouts().hideAgent(workspaceKey, target.agentId);
    } else if (target.kind === "draft") {
      drafts().clearDraftInput({ draftKey: draftKeyOf(target) });
      workspaceAttachmentsStore.getState().clearWorkspaceAttachments(scopeOf(target));
    }
    layouts().closeTab(workspaceKey, tabId);
  }

  /**
   * Whether the host can be told what closes. While it can't, agents and terminals keep their tabs: they would go on there
   * without one.
   */
  function isHostListening(): boolean {
    const isListening = sessionStore.getState().sessions.get(serverId)?.client?.isConnected ?? false;
    if (!isListening) showError(t("common.errors.daemonClientUnavailable"));
    return isListening;
  }

  const getAgent = (agentId: string) => findAgent(sessionStore.getState().sessions.get(serverId), agentId);
  const getPolicy = (agentId: string) => resolveCloseAgentTabPolicy(getAgent(agentId));

  /** Tells the host that this client has a subagent open no longer. Afterwards it may be one to archive. */
  async function releaseAgent(agentId: string): Promise<void> {
    const client = requireClient(serverId);
    const label = getOpenAgentTabLabel(await getOrCreateClientId());
    await client.updateAgent(agentId, { labels: { [label]: "false" } });
  }

  /**
   * For an agent that could not be archived: if it is still there, so should its tab be. Says whether it has got one.
   */
  function reopenAgentTab(agentId: string): boolean {
    const agent = getAgent(agentId);
    const isThere = agent !== undefined && !agent.archivedAt;
    if (isThere) layouts().openTab({ workspaceKey, target: { kind: "agent", agentId }, intent: "background" });
    else layouts().unhideAgent(workspaceKey, agentId);
    return isThere;
  }

  const archive = (agentId: string) =>
    archiveAgent(getHostRuntimeStore(), { serverId, agentId }).catch((error: unknown) => {
      console.warn("[WorkspaceScreen] Failed to archive agent", { agentId, error });
      reopenAgentTab(agentId);
      // An agent that its host doesn't know has gone with its tab.
      if (getAgent(agentId) || !(error instanceof DaemonRpcError))
        showError(t("workspace.tabs.toasts.failedToCloseAgent"));
    });

  async function closeAgentTab(tab: ClosableTab, agentId: string): Promise<void> {
    if (getPolicy(agentId) === "archive-on-close" && getAgent(agentId)?.status === "running") {
      const isConfirmed = await confirmDialog({
        title: t("workspace.tabs.confirmations.archiveRunningAgentTitle"),
        message: t("workspace.tabs.confirmations.archiveRunningAgentMessage"),
        confirmLabel: t("workspace.tabs.confirmations.archive"),
        cancelLabel: t("workspace.tabs.confirmations.cancel"),
        destructive: true,
      });
      if (!isConfirmed) return;
    }
    if (getPolicy(agentId) !== "close-only" && !isHostListening()) return;
    if (getPolicy(agentId) === "layout-only") {
      try {
        await releaseAgent(agentId);
      } catch (error) {
        console.error("[WorkspaceScreen] Failed to close subagent tab", { error, agentId });
        return showError(t("workspace.tabs.toasts.failedToCloseAgent"));
      }
    }
    removeTab(tab);
    if (getPolicy(agentId) === "archive-on-close") void archive(agentId);
  }

  async function closeTerminalTab(tab: ClosableTab, terminalId: string): Promise<void> {
    const isConfirmed = await confirmDialog({
      title: t("workspace.tabs.confirmations.closeTerminalTitle"),
      message: t("workspace.tabs.confirmations.closeTerminalMessage"),
      confirmLabel: t("workspace.tabs.confirmations.close"),
      cancelLabel: t("workspace.tabs.confirmations.cancel"),
      destructive: true,
    });
    if (!isConfirmed || !isHostListening()) return;
    removeTab(tab);
    deps.killTerminal(terminalId);
  }

  const draftKeyOf = ({ draftId }: { draftId: string }) => buildDraftStoreKey({ serverId, draftId, agentId: "" });

  async function confirmCloseModifiedTab({ tabId, target }: ClosableTab): Promise<boolean> {
    if (!isUnsavedTab(place, { tabId, target })) return true;
    const resumeSaves = await confirmWithoutSaving(place, [{ tabId }], {
      title: t("workspace.tabs.confirmations.unsavedTitle"),
      message: t("workspace.tabs.confirmations.unsavedMessage"),
      confirmLabel: t("workspace.tabs.confirmations.closeWithoutSaving"),
      cancelLabel: t("workspace.tabs.confirmations.cancel"),
      destructive: true,
    });
    return resumeSaves !== null;
  }

  const findOpenTab = (tabId: string) => findTab(layouts().getWorkspaceLayout(workspaceKey).root, tabId);

  async function closeTab(tabId: string): Promise<void> {
    const tab = findOpenTab(tabId);
    if (!tab) return;
    await guard(tabId, async () => {
      if (!(await confirmCloseModifiedTab(tab))) return;
      if (tab.target.kind === "terminal") await closeTerminalTab(tab, tab.target.terminalId);
      else if (tab.target.kind === "agent") await closeAgentTab(tab, tab.target.agentId);
      else removeTab(tab);
    });
  }

  /** Asks once for all. True when there is nothing that speaks against going on, also when there was nothing to close. */
  async function closeTabsWithConfirmation(tabs: readonly ClosableTab[], title: string): Promise<boolean> {
    if (tabs.length === 0) return true;
    const groups = classifyBulkClosableTabs(tabs, getPolicy);
    const count = tabs.filter((tab) => isUnsavedTab(place, tab)).length;
    const unsaved = count > 0 ? `\n\n${t("workspace.tabs.confirmations.bulkUnsaved", { count })}` : "";
    const resumeSaves = await confirmWithoutSaving(place, tabs, {
      title,
      message: buildBulkCloseConfirmationMessage(groups, t) + unsaved,
      confirmLabel: t("workspace.tabs.confirmations.close"),
      cancelLabel: t("workspace.tabs.confirmations.cancel"),
      destructive: true,
    });
    if (!resumeSaves) return false;

    const ofHost = [...groups.archiveAgentTabs, ...groups.terminalTabs];
    const closable: { tabId: string }[] = [...groups.otherTabs];
    if (ofHost.length + groups.layoutOnlyAgentTabs.length > 0 && isHostListening()) {
      for (const { tabId, agentId } of groups.layoutOnlyAgentTabs) {
        const tab = findOpenTab(tabId);
        if (tab) await guard(tabId, () => closeAgentTab(tab, agentId));
      }
      const agentIds = groups.archiveAgentTabs.map(({ agentId }) => agentId);
      const terminalIds = groups.terminalTabs.map(({ terminalId }) => terminalId);
      deps.forgetTerminals(terminalIds);
      if (ofHost.length > 0) void closeOnHost({ agentIds, terminalIds });
      closable.push(...ofHost);
    }
    await Promise.all(
      closable.map(async ({ tabId }) => {
        const tab = findOpenTab(tabId);
        if (tab) await guard(tabId, () => removeTab(tab));
      }),
    );
    return true;
  }

  async function closeOnHost(items: { agentIds: string[]; terminalIds: string[] }): Promise<void> {
    try {
      const { agents, terminals } = await requireClient(serverId).closeItems(items);
      const archived = new Set(agents.map(({ agentId }) => agentId));
      if (terminals.some(({ success }) => !success)) deps.refetchTerminals();
      const left = items.agentIds.filter((agentId) => !archived.has(agentId) && reopenAgentTab(agentId));
      if (left.length > 0) showError(t("workspace.tabs.toasts.failedToCloseAgent"));
    } catch (error) {
      console.warn("[WorkspaceScreen] Failed to bulk close tabs", error);
      for (const agentId of items.agentIds) reopenAgentTab(agentId);
      if (items.terminalIds.length > 0) deps.refetchTerminals();
      showError(t("workspace.tabs.toasts.failedToCloseAgent"));
    }
  }

  /** The tabs on one side of another, or all but that one. */
  async function closeAround(tabId: string, tabs: readonly ClosableTab[], which: "left" | "right" | "others") {
    const index = tabs.findIndex((tab) => tab.tabId === tabId);
    if (index < 0) return;
    const [title, chosen] = {
      left: [t("workspace.tabs.confirmations.closeTabsLeftTitle"), tabs.slice(0, index)] as const,
      right: [t("workspace.tabs.confirmations.closeTabsRightTitle"), tabs.slice(index + 1)] as const,
      others: [
        t("workspace.tabs.confirmations.closeOtherTabsTitle"),
        tabs.filter((tab) => tab.tabId !== tabId),
      ] as const,
    }[which];
    await closeTabsWithConfirmation(chosen, title);
  }

  async function closePane(paneId: string): Promise<void> {
    const layout = layouts().getWorkspaceLayout(workspaceKey);
    const pane = findPaneById(layout.root, paneId);
    if (!pane || !canDismissPaneInLayout(layout, paneId, selectExplorerSidebarPaneId(layouts(), workspaceKey))) return;
    const isEmpty = pane.tabs.every(({ target }) => target.kind === "new_tab");
    const title = t("workspace.tabs.confirmations.closePaneTitle");
    if (!isEmpty && !(await closeTabsWithConfirmation(pane.tabs, title))) return;
    const left = findPaneById(layouts().getWorkspaceLayout(workspaceKey).root, paneId);
    // A tab that could not be closed keeps its pane.
    if (left?.tabs.every(({ target }) => target.kind === "new_tab")) layouts().closePane(workspaceKey, paneId);
  }

  return { closeTab, closeAround, closePane };
}
export type TabCloser = ReturnType<typeof createTabCloser>;

/*
 * Finds the name that a tab may be given and sends the new one to the host. findRenamingTab turns
 * a tab's target into a RenamingTab, and renameTab later takes that same record back together with
 * the typed text. The kind decides at both steps: agents are looked up in the session store,
 * terminals in the list that the caller hands in.
 */
import type { TFunction } from "i18next";
import type { TerminalList } from "@/replica/terminals/workspace-terminals-query";
import { requireClient } from "@/session/require-client";
import { findAgent } from "@/session/session-selectors";
import { sessionStore } from "@/session/session-store";
import type { WorkspaceTabTarget } from "@/session/workspace-tabs/workspace-tab-target";

/** The agent or terminal whose name is being changed. */
export interface RenamingTab {
  kind: "agent" | "terminal";
  id: string;
  currentTitle: string;
}

interface Named {
  serverId: string;
  terminals: TerminalList["terminals"];
}

/** Null for a tab whose name is not the person's to choose. */
export function findRenamingTab(target: WorkspaceTabTarget, { serverId, terminals }: Named): RenamingTab | null {
  if (target.kind === "terminal") {
    const terminal = terminals.find(({ id }) => id === target.terminalId);
    // A terminal that the list lacks can still be renamed: the field then starts empty.
    return { kind: "terminal", id: target.terminalId, currentTitle: terminal?.title ?? terminal?.name ?? "" };
  }
  if (target.kind !== "agent") return null;
  const agent = findAgent(sessionStore.getState().sessions.get(serverId), target.agentId);
  return { kind: "agent", id: target.agentId, currentTitle: agent?.title ?? "" };
}

export async function renameTab(
  { serverId, t }: { serverId: string; t: TFunction },
  { kind, id }: RenamingTab,
  text: string,
): Promise<void> {
  const client = requireClient(serverId, t("workspace.terminal.hostDisconnected"));
  const title = text.trim();
  if (kind === "agent") return client.updateAgent(id, { name: title });
  // A refusal comes back as a value, so it is thrown here to reach the caller as a failure.
  const { success, error } = await client.renameTerminal({ terminalId: id, title });
  if (!success) throw new Error(error ?? "Failed to rename terminal");
}

/*
 * Opens the agents that the desktop shell names, both in events and in the answer to a single
 * question about what came before the page was there. Each attempt subscribes first and then asks;
 * when either step fails, it unsubscribes and begins anew a second later, until the undo is
 * called.
 */
import { useEffect } from "react";
import { isRecord } from "@/base/is-record";
import { getDesktopHost } from "@/device/desktop-bridge";
import { listenToDesktopEvent } from "@/device/desktop-events";
import { uncoverScreen } from "@/panels/panel-state/uncover-screen";
import { navigateToAgent } from "@/replica/opening-workspaces/go-to-agent";

const RETRY_MS = 1000;

/**
 * The payload comes unchecked: a missing, blank or non-text id ends as an empty string, and then
 * nothing opens.
 */
function openAgent(payload: unknown): void {
  const read = (field: string) => {
    const value = isRecord(payload) ? payload[field] : undefined;
    return typeof value === "string" ? value.trim() : "";
  };
  const [serverId, agentId] = [read("serverId"), read("agentId")];
  if (!serverId || !agentId) return;
  uncoverScreen();
  navigateToAgent({ serverId, agentId });
}

/** Follows the desktop shell's wishes to open an agent, also one from before the page was there. Gives the undo. */
export function followAgentNavigation(): () => void {
  const host = getDesktopHost();
  const { agentNavigation } = host ?? {};
  if (!host?.events?.on || !agentNavigation?.ready) return () => {};
  let isOver = false;
  let stop: (() => void) | undefined;
  let retry: ReturnType<typeof setTimeout> | undefined;

  async function connect(): Promise<void> {
    try {
      const unsubscribe = await listenToDesktopEvent("open-agent", openAgent);
      // The undo may have run during the wait, when there was no unsubscribe function for it to
      // call yet.
      if (isOver) return unsubscribe();
      stop = unsubscribe;
      // Only now: what the shell hands out here it does not send again.
      const pending = await agentNavigation?.ready?.();
      if (!isOver) openAgent(pending);
    } catch {
      // Without this, a retry after a failed ready would leave two listeners.
      stop?.();
      stop = undefined;
      if (!isOver) retry = setTimeout(() => void connect(), RETRY_MS);
    }
  }

  void connect();
  return () => {
    isOver = true;
    clearTimeout(retry);
    stop?.();
  };
}

export function AgentNavigationListener() {
  useEffect(followAgentNavigation, []);
  return null;
}

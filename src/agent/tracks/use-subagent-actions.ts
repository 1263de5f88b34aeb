/*
 * Lets a component archive or detach one subagent, or archive the finished ones together. A single
 * action looks up the agent when it is called, words a dialog from it, and goes on only after a
 * yes; what is thrown on the way ends as a toast. The finished ones go through a controller that
 * is fed the rows and tells its progress through a store, which the hook subscribes to.
 */
import { useEffect, useMemo } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { toErrorMessage } from "@/base/error-message";
import { confirmDialog } from "@/device/confirm-dialog";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { archiveAgent } from "@/replica/directory/archive-agent";
import { navigateToAgent } from "@/replica/opening-workspaces/go-to-agent";
import type { AgentSnapshot } from "@/session/agent-snapshot";
import { providerSubagentStore } from "@/session/provider-subagents/provider-subagent-store";
import { requireClient } from "@/session/require-client";
import { sessionStore } from "@/session/session-store";
import { useToast } from "@/ui/overlays/toast";
import { createArchiveFinishedSubagents } from "./archive-finished";
import { resolveRowLabel, type SubagentRow } from "./subagent-row";

const getSession = (serverId: string) => sessionStore.getState().sessions.get(serverId);
const archive = (serverId: string, agentId: string) => archiveAgent(getHostRuntimeStore(), { serverId, agentId });

export function resolveArchiveSubagentDialog(agent: Pick<AgentSnapshot, "title" | "status" | "turn"> | undefined) {
  const label = resolveRowLabel(agent?.title) ?? "this subagent";
  // An open turn counts as running even while the status says otherwise, so that the dialog warns
  // of work that would be stopped. An agent that is not found gets the milder text.
  const isRunning = agent?.status === "running" || agent?.turn.phase === "open";
  return {
    title: isRunning ? "Archive running subagent?" : "Archive subagent?",
    message: isRunning
      ? `${label} is still running. Archiving it will stop the subagent and remove it from the track.`
      : `Remove ${label} from the track. The subagent will be archived.`,
    confirmLabel: "Archive",
    cancelLabel: "Cancel",
    destructive: true,
  };
}

export function resolveDetachSubagentDialog(agent: { title?: string | null } | undefined) {
  return {
    title: "Detach subagent?",
    message: `${resolveRowLabel(agent?.title) ?? "This subagent"} will leave this track and continue as a standalone agent.`,
    confirmLabel: "Detach",
    cancelLabel: "Cancel",
    destructive: false,
  };
}

/** What can be done to one subagent. Each asks first, and says when it failed. */
export function useSubagentActions(serverId: string) {
  const toast = useToast();
  const { t } = useTranslation();
  // The work is an async function already started, so even an error thrown before its first wait
  // arrives here as a rejection.
  const run = (work: Promise<void>) => void work.catch((error: unknown) => toast.error(toErrorMessage(error)));
  const find = (id: string) => getSession(serverId)?.agents.get(id);
  return {
    archiveSubagent: (id: string) =>
      run(
        (async () => {
          if (await confirmDialog(resolveArchiveSubagentDialog(find(id)))) await archive(serverId, id);
        })(),
      ),
    detachSubagent: (id: string) =>
      run(
        (async () => {
          if (!(await confirmDialog(resolveDetachSubagentDialog(find(id))))) return;
          // The client is asked for after the dialog, since the connection may have changed while
          // it was open.
          await requireClient(serverId, t("workspaceSetup.errors.hostDisconnected")).detachAgent(id);
          // Reached only once the host has detached the agent; after a failure the user stays
          // where they are.
          navigateToAgent({ serverId, agentId: id });
        })(),
      ),
  };
}

/** One run for each parent, which goes on while the list changes. */
export function useArchiveFinishedSubagents(parent: {
  serverId: string;
  parentAgentId: string;
  rows: readonly SubagentRow[];
}) {
  const { serverId, parentAgentId, rows } = parent;
  // The rows are left out of the dependencies on purpose: a new controller for each new list would
  // lose the run in progress and its status. Another server or parent does get a new one.
  const controller = useMemo(
    () =>
      createArchiveFinishedSubagents({
        parentAgentId,
        // Reads the session at the moment of the call, so a run sees an agent's present state and
        // not that of the last render.
        getManagedSubagent: (id) => getSession(serverId)?.agents.get(id),
        archiveManagedSubagent: (id) => archive(serverId, id),
        dismissProviderSubagents: (ids) => providerSubagentStore.getState().hideFromTrack(serverId, parentAgentId, ids),
      }),
    [serverId, parentAgentId],
  );
  useEffect(() => controller.setRows(rows), [controller, rows]);
  const status = useStore(controller.status);
  return { status, archiveFinished: () => void controller.archiveFinished() };
}

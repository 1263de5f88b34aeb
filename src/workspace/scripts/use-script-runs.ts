/*
 * Wraps starting and stopping a script in two mutations that show their errors as toasts. A
 * restart is a stop whose script name is remembered in a ref; once a later list shows that script
 * as no longer running, an effect starts it. The pending flags belong to the hook as a whole, not
 * to a single script.
 */
import { useMutation } from "@tanstack/react-query";
import { useEffect, useEffectEvent, useRef } from "react";
import { useTranslation } from "react-i18next";
import { toErrorMessage } from "@/base/error-message";
import type { WorkspaceScriptPayload } from "@/protocol/workspace-records";
import { requireClient } from "@/session/require-client";
import { useToast } from "@/ui/overlays/toast";

interface Input {
  serverId: string;
  workspaceId: string;
  scripts: readonly WorkspaceScriptPayload[];
  onStarted: (terminalId: string) => void;
}

/** Starts and stops the scripts of a workspace. How they are by then, the host tells with the workspace. */
export function useScriptRuns({ serverId, workspaceId, scripts, onStarted }: Input) {
  const { t } = useTranslation();
  const toast = useToast();
  /** The scripts that are to start again as soon as they have stopped. */
  const restarting = useRef(new Set<string>());

  const start = useMutation({
    async mutationFn(scriptName: string) {
      const { error, terminalId } = await requireClient(serverId).startWorkspaceScript(workspaceId, scriptName);
      // A failure told in the reply is thrown, so that it reaches onError just as a rejected call
      // does.
      if (error !== null) throw new Error(error);
      if (terminalId) onStarted(terminalId);
    },
    onError: (error, scriptName) =>
      toast.error(toErrorMessage(error) || t("workspace.scripts.states.startFailed", { scriptName })),
  });
  const stop = useMutation({
    async mutationFn(scriptName: string) {
      const connected = requireClient(serverId);
      const terminalId = scripts.find((script) => script.scriptName === scriptName)?.terminalId;
      // A script without a terminal counts as not stopped and ends in the error toast.
      const isStopped = terminalId ? (await connected.killTerminal(terminalId)).success : false;
      if (!isStopped) throw new Error(t("workspace.scripts.states.stopFailed", { scriptName }));
    },
    onError(error, scriptName) {
      // Otherwise the script would start by itself whenever it ended later.
      restarting.current.delete(scriptName);
      toast.error(toErrorMessage(error) || t("workspace.scripts.states.stopFailed", { scriptName }));
    },
  });

  const startAgain = useEffectEvent((latest: Input["scripts"]) => {
    // Deleting gives true only while the name is in the set, so one restart leads to one start,
    // however many lists follow.
    for (const { scriptName, lifecycle } of latest)
      if (lifecycle !== "running" && restarting.current.delete(scriptName)) start.mutate(scriptName);
  });
  useEffect(() => startAgain(scripts), [scripts]);

  return {
    isStarting: start.isPending,
    isStopping: stop.isPending,
    start: (scriptName: string) => start.mutate(scriptName),
    stop: (scriptName: string) => stop.mutate(scriptName),
    restart(scriptName: string): void {
      restarting.current.add(scriptName);
      stop.mutate(scriptName);
    },
  };
}
export type ScriptRuns = ReturnType<typeof useScriptRuns>;

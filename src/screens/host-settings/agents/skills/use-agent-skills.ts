/*
 * Reads the skill status of a host through a query and changes it through one shared mutation.
 * Each operation brings its own request and the key of its failure message; the status it returns
 * goes straight into the query cache, so the screen updates without another request. Errors of
 * both paths end in `report`, which logs them and shows a toast.
 */
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { useFocusEffect } from "expo-router";
import { useCallback, useEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import type { DaemonClient } from "@/client/daemon-client";
import { useHostQuery } from "@/host-runtime/use-host-query";
import { useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import type { AgentSkillSelection, AgentSkillsSaveResult, AgentSkillsStatus } from "@/protocol/agent-skills";
import { useHostFeature } from "@/session/host-features";
import { requireClient } from "@/session/require-client";
import { useToast } from "@/ui/overlays/toast";

type Failure = "statusFailed" | "updateFailed" | "uninstallFailed" | "saveSelectionFailed";

interface Operation {
  run: (client: DaemonClient) => Promise<AgentSkillsStatus>;
  failure: Failure;
}

/** The skills that a host has for its agents, and what can be done with them. It tells of failures by itself. */
export function useAgentSkills(serverId: string) {
  const { t } = useTranslation();
  const toast = useToast();
  const queryClient = useQueryClient();
  const isConnected = useHostRuntimeIsConnected(serverId);
  const isSupported = useHostFeature(serverId, "skillManagement");
  // Holds the server id, so hosts don't share a cached status. The mutation must write under this
  // same key for the query to see its result.
  const queryKey = ["host", serverId, "agent-skills"];
  const findClient = () => requireClient(serverId, t("settings.host.skills.unavailable"));

  const { data, error, refetch } = useHostQuery<AgentSkillsStatus>(serverId, {
    queryKey,
    // The `async` wrapper turns an error thrown while finding the client into a rejection that the
    // query can handle.
    queryFn: async () => findClient().getAgentSkillsStatus(),
    dataShape: "value",
    staleTimeMs: 0,
    retry: false,
    enabled: isSupported,
  });
  const canAsk = isConnected && isSupported;
  useFocusEffect(
    useCallback(() => {
      // The page may have asked just now, by being there.
      if (canAsk) void refetch({ cancelRefetch: false });
    }, [canAsk, refetch]),
  );

  const report = (reason: unknown, failure: Failure) => {
    console.error(`[Agent skills: ${serverId}]`, reason);
    toast.error(t(`settings.host.skills.${failure}`));
  };
  // The effect below has no dependency list and runs after every render. Remembering the last
  // error object keeps one failure from raising a toast each time.
  const reported = useRef<unknown>(null);
  useEffect(() => {
    if (!error || error === reported.current) return;
    reported.current = error;
    report(error, "statusFailed");
  });

  // One mutation serves all three actions, so `isWorking` is true whichever of them runs.
  const { mutateAsync, isPending: isWorking } = useMutation({
    mutationFn: async ({ run }: Operation) => run(findClient()),
    onSuccess: (status) => queryClient.setQueryData(queryKey, status),
    onError: (reason, { failure }) => report(reason, failure),
  });
  // For callers that don't wait. `onError` has already reported the failure, so the rejection is
  // swallowed here to keep it from surfacing as unhandled.
  const work = (operation: Operation) => void mutateAsync(operation).catch(() => {});

  return {
    isConnected,
    isSupported,
    /** Null until the host has sent it. */
    status: data ?? null,
    isWorking,
    reconcile: () => work({ run: (client) => client.reconcileAgentSkills(), failure: "updateFailed" }),
    uninstall: () => work({ run: (client) => client.uninstallAgentSkills(), failure: "uninstallFailed" }),
    /** Fails when the request does. */
    saveSelection: async (selection: AgentSkillSelection, confirmedRemovals: string[] = []) =>
      (await mutateAsync({
        run: (client) => client.saveAgentSkillsSelection(selection, confirmedRemovals),
        failure: "saveSelectionFailed",
      })) as AgentSkillsSaveResult,
  };
}

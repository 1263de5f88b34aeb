import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useRef, useState, useSyncExternalStore } from "react";
import type { DaemonClient } from "@/client/daemon-client";
import type { WorkspaceScriptPayload } from "@/protocol/workspace-records";
import { useReplicaQuery } from "@/replica/server-data/use-server-data";
import {
  collectKnownTerminalIds,
  collectScriptTerminalIds,
  collectStandaloneTerminalIds,
  reconcilePendingScriptTerminals,
  type PendingScriptTerminals,
} from "@/replica/terminals/script-terminals";
import { removeTerminalFromPayload, upsertCreatedTerminalPayload } from "@/replica/terminals/terminal-list";
import {
  canCreateWorkspaceTerminal,
  workspaceTerminalsQuery,
  type TerminalList,
} from "@/replica/terminals/workspace-terminals-query";
import { requireClient } from "@/session/require-client";
import type { WorkspacePlace } from "@/session/workspace-identity";
import { useStableEvent } from "@/ui/use-stable-event";
import { useStableValue } from "@/ui/use-stable-value";
import {
  TerminalCreation,
  type TerminalCreationPlace,
  type WorkspaceTabLaunchDestination,
  type WorkspaceTerminalCreateInput,
} from "./terminal-creation";
import { typeAhead } from "./type-ahead";

export interface WorkspaceTerminalsInput extends WorkspacePlace {
  client: DaemonClient | null;
  isConnected: boolean;
  isRouteFocused: boolean;
  workspaceDirectory: string | null;
  /** The workspace is known, and has no directory. */
  isMissingWorkspaceDirectory: boolean;
  workspaceScripts: readonly WorkspaceScriptPayload[];
  onTerminalCreated: (created: { terminalId: string; destination: WorkspaceTabLaunchDestination }) => void;
  onScriptTerminalSelected: (terminalId: string) => void;
  onWorkspacePathUnavailable: () => void;
  onTerminalCreateQueued: () => void;
  onTerminalCreateFailed: (message: string) => void;
}

const noTerminals: TerminalList["terminals"] = [];

async function endOnHost(serverId: string, terminalId: string): Promise<void> {
  const { success } = await requireClient(serverId).killTerminal(terminalId);
  if (!success) throw new Error("Unable to close terminal");
}

/** The terminals of a workspace: its host's list, and what makes and ends them. For one caller that stays in one workspace. */
export function useWorkspaceTerminals(input: WorkspaceTerminalsInput) {
  const { serverId, workspaceId, isRouteFocused, client, workspaceDirectory, isMissingWorkspaceDirectory } = input;
  const queryClient = useQueryClient();
  const canCreateNow = canCreateWorkspaceTerminal(input);
  // Once it was shown, a workspace stays up to date for as long as its screen is there: going back asks for nothing.
  const [wasShown, setWasShown] = useState(isRouteFocused);
  if (isRouteFocused && !wasShown) setWasShown(true);
  const enabled = canCreateWorkspaceTerminal({ ...input, isRouteFocused: wasShown });
  const options = workspaceTerminalsQuery({ serverId, workspaceId, workspaceDirectory, enabled });
  const { queryKey } = options;
  const query = useReplicaQuery({ ...options, ...(!isRouteFocused && { notifyOnChangeProps: [] }) });
  const terminals = query.data?.terminals ?? noTerminals;
  const liveTerminalIds = useStableValue(terminals.map(({ id }) => id));

  const [pending, setPending] = useState<PendingScriptTerminals>(() => new Map());
  const pendingScriptTerminalIds = reconcilePendingScriptTerminals(liveTerminalIds, query.dataUpdatedAt)(pending);
  if (pendingScriptTerminalIds !== pending) setPending(pendingScriptTerminalIds);

  const invalidateTerminals = () => void queryClient.invalidateQueries({ queryKey });
  const getListTime = () => queryClient.getQueryState(queryKey)?.dataUpdatedAt ?? 0;
  /** The list keeps its time, since only a newer list of the host's decides about terminals that were just started. */
  const changeList = (change: (list: TerminalList | undefined) => TerminalList | undefined) =>
    queryClient.setQueryData<TerminalList>(queryKey, change, { updatedAt: getListTime() });
  const typing = useRef<ReturnType<typeof typeAhead>>(null);
  const stopTyping = () => typing.current?.stop();
  const onCreated = useStableEvent((...[terminal, { destination }]: CreatedArguments) => {
    if (terminal) {
      typing.current?.sendTo((data) => client?.sendTerminalInput(terminal.id, { type: "input", data }));
      changeList((current) => upsertCreatedTerminalPayload({ current, terminal, workspaceDirectory }));
    }
    invalidateTerminals();
    if (terminal) input.onTerminalCreated({ terminalId: terminal.id, destination });
  });
  const onQueued = useStableEvent(() => {
    stopTyping();
    input.onTerminalCreateQueued();
  });
  const onPathUnavailable = useStableEvent(() => {
    stopTyping();
    input.onWorkspacePathUnavailable();
  });
  const onFailed = useStableEvent((message: string) => {
    stopTyping();
    input.onTerminalCreateFailed(message);
  });
  const place: TerminalCreationPlace = {
    workspaceId,
    client: canCreateNow ? client : null,
    workspaceDirectory,
    isMissingDirectory: isMissingWorkspaceDirectory,
  };
  const [creation] = useState(() => new TerminalCreation(place, { onCreated, onQueued, onPathUnavailable, onFailed }));
  useEffect(() => creation.update(place));
  const isCreating = useSyncExternalStore(creation.subscribe, () => creation.isBusy);

  /** For terminals whose tabs are closed: these must not come back while the host takes its time. */
  function forgetTerminals(terminalIds: readonly string[]): void {
    for (const terminalId of terminalIds) changeList(removeTerminalFromPayload(terminalId));
  }

  async function killTerminal(terminalId: string): Promise<void> {
    forgetTerminals([terminalId]);
    try {
      await endOnHost(serverId, terminalId);
    } catch (error) {
      console.warn("[WorkspaceTerminals] Failed to close terminal", { terminalId, error });
      invalidateTerminals();
    }
  }

  const scriptTerminalIds = collectScriptTerminalIds({ pendingScriptTerminalIds, scripts: input.workspaceScripts });
  return {
    queryKey,
    terminals,
    hasLoaded: query.isSuccess,
    liveTerminalIds,
    /** Also those of scripts that were just started, which the host's list does not show yet. */
    knownTerminalIds: useStableValue(collectKnownTerminalIds({ liveTerminalIds, pendingScriptTerminalIds })),
    /** The terminals that no script owns. */
    standaloneTerminalIds: useStableValue(collectStandaloneTerminalIds({ terminals, scriptTerminalIds })),
    /** A terminal is being made, or waits until it can be. */
    isCreating,
    createTerminal(wanted: WorkspaceTerminalCreateInput): void {
      if (!creation.isBusy) typing.current = typeAhead();
      creation.create(wanted);
    },
    killTerminal,
    forgetTerminals,
    invalidateTerminals,
    handleScriptTerminalStarted(terminalId: string): void {
      // The host may have sent another list since the caller was drawn.
      const listTime = getListTime();
      setPending((before) => new Map(before).set(terminalId, listTime));
      input.onScriptTerminalSelected(terminalId);
      invalidateTerminals();
    },
    handleViewScriptTerminal: input.onScriptTerminalSelected,
  };
}
type CreatedArguments = Parameters<ConstructorParameters<typeof TerminalCreation>[1]["onCreated"]>;
export type WorkspaceTerminals = ReturnType<typeof useWorkspaceTerminals>;

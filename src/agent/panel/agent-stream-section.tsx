import type { RefObject } from "react";
import { shallow } from "zustand/shallow";
import { usePaneContext } from "@/panels/panes/pane-context";
import { useHasPluginComposerPills } from "@/plugins/buttons/plugin-composer-pills";
import { getActiveMessageSubmissions } from "@/session/message-submissions";
import { selectAgentTurnPresentation } from "@/session/session-selectors";
import type { PendingPermissionEntry } from "@/session/session-state";
import type { StreamItem } from "@/session/timeline/stream-item";
import { useSessionStore } from "@/session/use-session-store";
import {
  resolveComposerTrackControlClearance,
  resolveComposerTrackTailClearance,
} from "@/ui/composer-track/pill-clearance";
import type { ToastApi } from "@/ui/overlays/toast-host";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { useUnaskedAnswers } from "../permissions/use-unasked-answers";
import { AgentStreamView } from "../stream/view/agent-stream-view";
import type { AgentStreamViewHandle } from "../stream/view/agent-stream-view-props";
import { AgentTracks, hasAgentTracks, useVisibleWorkspaceDiffStat } from "../tracks/agent-tracks";
import { useArchiveFinishedSubagents } from "../tracks/use-subagent-actions";
import { useSubagentsForParent } from "../tracks/use-subagents-for-parent";
import type { ChatAgent } from "./chat-agent";
import { useSpokenAgent } from "./use-spoken-agent";

const noItems: StreamItem[] = [];

interface Props {
  view: RefObject<AgentStreamViewHandle | null>;
  agent: ChatAgent;
  isHistorySynced: boolean;
  /** What the agent has under way belongs to its composer, and goes with it. */
  hasComposer: boolean;
  toast: ToastApi;
}

/** What was said, and over its end what the agent has under way. */
export function AgentStreamSection({ view, agent, isHistorySynced, hasComposer, toast }: Props) {
  const { id: agentId, cwd } = agent;
  const { serverId, workspaceId, openFileInWorkspace } = usePaneContext();
  const isCompact = useIsCompactFormFactor();
  const streamItems = useSessionStore(
    ({ sessions }) => sessions.get(serverId)?.agentStreamTail.get(agentId) ?? noItems,
  );
  const submissions = useSessionStore(
    ({ sessions }) => getActiveMessageSubmissions(sessions.get(serverId)?.messageSubmissions.get(agentId)),
    shallow,
  );
  const turn = useSessionStore(({ sessions }) => selectAgentTurnPresentation(sessions.get(serverId), agentId), shallow);
  const permissions = useSessionStore(
    ({ sessions }) => selectOwnPermissions(sessions.get(serverId)?.pendingPermissions, agentId),
    shallow,
  );

  useSpokenAgent({ serverId, agentId, isTurnActive: turn.isActive, permissions });
  useUnaskedAnswers({ serverId, agentId, permissions });

  const tasks = useSessionStore(({ sessions }) => sessions.get(serverId)?.agentTasks.get(agentId));
  const subagentRows = useSubagentsForParent({ serverId, parentAgentId: agentId });
  const { status: archiveFinishedStatus, archiveFinished } = useArchiveFinishedSubagents({
    serverId,
    parentAgentId: agentId,
    rows: subagentRows,
  });
  const hasChanges = useVisibleWorkspaceDiffStat(serverId, workspaceId) !== null;
  const hasPluginPills = useHasPluginComposerPills({ serverId, workspaceId, agentId });
  const tracks = { subagentRows, tasks, archiveFinishedStatus, hasPluginPills };
  const isCovered = hasComposer && (hasChanges || hasAgentTracks(tracks));
  return (
    <>
      <AgentStreamView
        ref={view}
        serverId={serverId}
        agentId={agentId}
        context={agent}
        streamItems={streamItems}
        pendingPermissions={permissions}
        pendingMessageSubmissions={submissions}
        turnPresentation={turn}
        isAuthoritativeHistoryReady={isHistorySynced}
        bottomOverlayTailClearance={isCovered ? resolveComposerTrackTailClearance(isCompact) : 0}
        bottomOverlayControlClearance={isCovered ? resolveComposerTrackControlClearance(isCompact) : 0}
        toast={toast}
        onOpenWorkspaceFile={openFileInWorkspace}
      />
      {hasComposer && (
        <AgentTracks
          {...tracks}
          serverId={serverId}
          agentId={agentId}
          workspaceId={workspaceId}
          cwd={cwd}
          onArchiveFinished={archiveFinished}
        />
      )}
    </>
  );
}

const noPermissions: ReadonlyMap<string, PendingPermissionEntry> = new Map();

function selectOwnPermissions(
  all: ReadonlyMap<string, PendingPermissionEntry> = noPermissions,
  agentId: string,
): ReadonlyMap<string, PendingPermissionEntry> {
  const own = [...all].filter(([, permission]) => permission.agentId === agentId);
  return own.length > 0 ? new Map(own) : noPermissions;
}

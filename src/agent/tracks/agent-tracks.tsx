/*
 * Gathers an agent's task list, its subagents, the plugins' pills and the workspace's diff stat
 * into one bar, and renders nothing when all of them are absent. Tasks, subagent rows and the
 * archive status come in as props, while the diff stat is read here from the workspace's fields.
 * What a press opens goes beside the current tab where panes can be split; otherwise it becomes a
 * tab of this pane or a navigation to the agent. The check for content is exported too and takes
 * the same content as the component.
 */
import { memo } from "react";
import { useTranslation } from "react-i18next";
import { Pressable } from "react-native";
import { supportsDesktopPaneSplits } from "@/device/platform";
import { openComposerChanges, openPreferredWorkspaceTarget } from "@/panels/open-targets/open-workspace-target";
import { usePaneContext } from "@/panels/panes/pane-context";
import { PluginComposerPills } from "@/plugins/buttons/plugin-composer-pills";
import type { TodoEntry } from "@/protocol/timeline-items";
import { navigateToAgent } from "@/replica/opening-workspaces/go-to-agent";
import { useWorkspaceFields } from "@/replica/workspace/use-workspaces";
import { useHostFeature } from "@/session/host-features";
import { findAgent } from "@/session/session-selectors";
import { sessionStore } from "@/session/session-store";
import { buildWorkspaceTabPersistenceKey } from "@/session/workspace-identity";
import type { WorkspaceTabTarget } from "@/session/workspace-tabs/workspace-tab-target";
import { COMPOSER_PILL_HIT_SLOP } from "@/ui/composer-track/pill-clearance";
import { composerPillStyles } from "@/ui/composer-track/pill-styles";
import { DiffStat } from "@/ui/diff-stat/diff-stat";
import { useSettings } from "@/ui/settings/use-settings";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { TaskListRow } from "../tool-calls/task-list-row";
import type { ArchiveFinishedStatus } from "./archive-finished";
import { ComposerTrackBar, ComposerTrackPill, ComposerTrackRow } from "./composer-track";
import type { SubagentRow } from "./subagent-row";
import { SubagentsTrack } from "./subagents-track";
import { useSubagentActions } from "./use-subagent-actions";

interface TrackContent {
  /** Plugins have something to do with the agent. */
  hasPluginPills: boolean;
  subagentRows: readonly SubagentRow[];
  tasks: readonly TodoEntry[] | undefined;
  archiveFinishedStatus: ArchiveFinishedStatus;
}

/** Whether there is anything besides the workspace's changes. */
export function hasAgentTracks(content: TrackContent): boolean {
  const { subagentRows, tasks, archiveFinishedStatus, hasPluginPills } = content;
  // An archive status other than idle counts even when no rows are left, so progress or a failure
  // stays in sight after the last subagent has gone. An empty task list counts as little as an
  // undefined one.
  return hasPluginPills || subagentRows.length > 0 || Boolean(tasks?.length) || archiveFinishedStatus.kind !== "idle";
}

/** Null while nothing has changed in the workspace. */
export function useVisibleWorkspaceDiffStat(serverId: string, workspaceId: string) {
  // A stat of 0 additions and 0 deletions gives null just like a missing one, while 0 additions
  // with 3 deletions is still shown.
  return useWorkspaceFields(serverId, workspaceId, ({ diffStat }) =>
    diffStat && (diffStat.additions > 0 || diffStat.deletions > 0) ? diffStat : null,
  );
}

interface Props extends TrackContent {
  serverId: string;
  agentId: string;
  workspaceId: string;
  cwd: string;
  onArchiveFinished: () => void;
}

/** What an agent has under way, in pills above its composer: its tasks, its subagents, and what it has changed. */
export const AgentTracks = memo(function AgentTracks(props: Props) {
  const { serverId, workspaceId, cwd, subagentRows, tasks, archiveFinishedStatus, onArchiveFinished } = props;
  const diffStat = useVisibleWorkspaceDiffStat(serverId, workspaceId);
  const { tabId, openTab } = usePaneContext();
  const preferences = useSettings(({ openInSidePane }) => openInSidePane);
  const isCompact = useIsCompactFormFactor();
  const { archiveSubagent, detachSubagent } = useSubagentActions(serverId);
  // Without this feature the track gets no detach handler, and its rows then leave out the detach
  // button.
  const canDetach = useHostFeature(serverId, "agentDetach");
  // Must stay below every hook above: React needs the same hooks in the same order on each render,
  // also on those that show nothing.
  if (!diffStat && !hasAgentTracks(props)) return null;

  const workspaceKey = buildWorkspaceTabPersistenceKey({ serverId, workspaceId });
  // All three must hold: a platform that can split panes, a layout that is not compact, and a key
  // for the workspace. Otherwise the open functions below take their other way.
  const isSplit = supportsDesktopPaneSplits() && !isCompact && workspaceKey !== null;
  const openBeside = (target: WorkspaceTabTarget) =>
    openPreferredWorkspaceTarget({
      isCompact,
      workspaceKey,
      target,
      source: "subagents",
      preferences,
      parentTabId: tabId,
    });

  function openSubagent(agentId: string): void {
    // Read from the store at the moment of the press, so the bar need not subscribe to sessions
    // and still sees the agent's current workspace.
    const session = sessionStore.getState().sessions.get(serverId);
    const home = findAgent(session, agentId)?.workspaceId;
    // An agent whose workspace is unknown is treated as one of this workspace. One that lives in
    // another workspace is navigated to even where panes can be split, because opening beside
    // works on this workspace's key.
    if (isSplit && (!home || home === workspaceId)) openBeside({ kind: "agent", agentId });
    else navigateToAgent({ serverId, agentId });
  }
  function openProviderSubagent(parentAgentId: string, subagentId: string): void {
    // A provider's subagent is addressed by its parent's id together with its own. It is not
    // looked up in the session, and without a split it opens as a tab in this pane instead of
    // navigating.
    const target = { kind: "provider_subagent" as const, parentAgentId, subagentId };
    if (isSplit) openBeside(target);
    else openTab(target);
  }
  function openChanges(): void {
    // Without a key the press does nothing, though the pill is still drawn.
    if (workspaceKey)
      openComposerChanges({ isCompact, workspaceKey, checkout: { serverId, cwd, isGit: true }, preferences });
  }

  return (
    <ComposerTrackBar>
      {tasks && tasks.length > 0 && <TaskListCard tasks={tasks} />}
      <SubagentsTrack
        serverId={serverId}
        rows={subagentRows}
        onOpenSubagent={openSubagent}
        onOpenProviderSubagent={openProviderSubagent}
        onArchiveSubagent={archiveSubagent}
        onDetachSubagent={canDetach ? detachSubagent : undefined}
        onArchiveFinished={onArchiveFinished}
        archiveFinishedStatus={archiveFinishedStatus}
      />
      <PluginComposerPills serverId={serverId} workspaceId={workspaceId} agentId={props.agentId} />
      {diffStat && <ComposerDiffStatPill {...diffStat} onPress={openChanges} />}
    </ComposerTrackBar>
  );
});

function TaskListCard({ tasks }: { tasks: readonly TodoEntry[] }) {
  const { t } = useTranslation();
  // Either mark is enough, and a task that carries both counts once. Of three tasks, one with the
  // flag, one with the status and one with neither, this gives 2 of 3.
  const completed = tasks.filter((task) => task.completed || task.status === "completed").length;
  const text = t("message.todo.tasksProgress", { completed, total: tasks.length });
  return (
    <ComposerTrackPill
      segments={[{ bucket: null, text }]}
      panelTitle={t("message.todo.title")}
      testID="agent-task-list-header"
    >
      {tasks.map((task, index) => (
        // Providers are free to use an id twice.
        <ComposerTrackRow key={`${index}:${task.id ?? task.text}`}>
          <TaskListRow task={task} />
        </ComposerTrackRow>
      ))}
    </ComposerTrackPill>
  );
}

/**
 * Unlike the other pills here it has no panel of its own: a press goes straight to the changes.
 * The caller mounts it only for a stat that isn't null.
 */
function ComposerDiffStatPill(props: { additions: number; deletions: number; onPress: () => void }) {
  const { t } = useTranslation();
  const { additions, deletions, onPress } = props;
  return (
    <Pressable
      testID="composer-diff-stat-pill"
      role="button"
      aria-label={t("workspace.git.diff.openChangesTab")}
      hitSlop={COMPOSER_PILL_HIT_SLOP}
      onPress={onPress}
      style={({ pressed, hovered }) => [composerPillStyles.body, (pressed || hovered) && composerPillStyles.bodyActive]}
    >
      <DiffStat additions={additions} deletions={deletions} />
    </Pressable>
  );
}

import { memo, useCallback, useImperativeHandle, useMemo, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { isWeb } from "@/device/is-web";
import { useHostRuntimeClient } from "@/host-runtime/use-host-runtime";
import type { StreamItem } from "@/session/timeline/stream-item";
import { useSessionStore } from "@/session/use-session-store";
import { useSettings } from "@/ui/settings/use-settings";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { useStableEvent } from "@/ui/use-stable-event";
import { useStableValue } from "@/ui/use-stable-value";
import { useForkAgent } from "../../fork/use-fork-agent";
import { AssistantFileLinkResolverProvider } from "../../messages/links/file-link-resolver";
import { MessageOuterSpacingProvider } from "../../outer-spacing";
import { useInstalledTimelineTransform } from "../../plugin-items/use-installed-timeline-transform";
import { ToolCallSheetProvider } from "../../tool-calls/tool-call-sheet";
import { keepReadingSpot } from "../kept-view";
import { readAnswer } from "../layout/read-answer";
import { createStreamLayout } from "../layout/stream-layout";
import { ChatOutlineRail } from "../outline/chat-outline-rail";
import { useChatOutline } from "../outline/use-chat-outline";
import { useLoadOlderAgentHistory } from "../pagination/use-load-older-agent-history";
import { useStreamHistoryWindow } from "../pagination/use-stream-history-window";
import { StreamPresentation } from "../presentation/stream-presentation";
import { buildAgentStreamRenderModel } from "../render-model/stream-render-model";
import { resolveStreamRenderStrategy } from "../strategy/resolve-stream-render-strategy";
import type { StreamViewportHandle } from "../strategy/stream-viewport-props";
import { agentStreamViewPropsEqual, type AgentStreamViewProps } from "./agent-stream-view-props";
import { EmptyStream } from "./empty-stream";
import { openWorkspacePath } from "./open-workspace-path";
import { ScrollToBottomButton } from "./scroll-to-bottom-button";
import { StreamEnd } from "./stream-end";
import { StreamOwnerContext, type StreamOwner } from "./stream-owner";
import { renderStreamRow } from "./stream-row";
import { useKeptView } from "./use-kept-view";

const noItems: StreamItem[] = [];
const noSubmissions: readonly { clientMessageId: string }[] = [];

/**
 * The conversation of one agent. It is drawn anew when rows come or go, and not with each word: the growing row reads its
 * words itself.
 */
export const AgentStreamView = memo(function AgentStreamView(props: AgentStreamViewProps) {
  // Another agent's conversation starts afresh.
  return <AgentStream key={props.agentId} {...props} />;
}, agentStreamViewPropsEqual);

function AgentStream({
  ref,
  agentId,
  serverId,
  context,
  streamItems,
  streamHead,
  pendingPermissions,
  pendingMessageSubmissions = noSubmissions,
  turnPresentation: { isActive: isTurnActive, startedAt, turnId: activeTurnId },
  isAuthoritativeHistoryReady = true,
  bottomOverlayTailClearance = 0,
  bottomOverlayControlClearance = 0,
  toast,
  onOpenWorkspaceFile,
  historyPagination,
}: AgentStreamViewProps) {
  const { t } = useTranslation();
  const toolCallDetailLevel = useSettings((settings) => settings.toolCallDetailLevel);
  const autoExpandReasoning = useSettings((settings) => settings.autoExpandReasoning);
  const chatOutlineEnabled = useSettings((settings) => settings.chatOutlineEnabled);
  const isCompact = useIsCompactFormFactor();

  /** Whether the end of the conversation is what the session holds. */
  const isLive = !streamHead;
  const transform = useInstalledTimelineTransform(serverId);
  const [presentation] = useState(() => new StreamPresentation());
  const stream = useSessionStore(({ sessions }) =>
    presentation.present({
      tail: streamItems,
      head: streamHead ?? sessions.get(serverId)?.agentStreamHead.get(agentId) ?? noItems,
      transform,
      level: toolCallDetailLevel,
      isTurnActive,
      activeTurnId,
      isLive,
    }),
  );
  const { rows: memory, spot: initialSpot } = useKeptView(agentId);
  const ownPagination = useLoadOlderAgentHistory({ serverId, agentId, toast });
  const { hasOlder, isLoadingOlder, progressKey, loadOlder: loadRemoteOlder } = historyPagination ?? ownPagination;
  const { start, loadOlder, revealLoadedHistory } = useStreamHistoryWindow({
    items: stream.history,
    loadRemoteOlder,
    firstItemId: initialSpot?.itemId,
  });

  const strategy = useMemo(() => resolveStreamRenderStrategy({ isMobileBreakpoint: isCompact }), [isCompact]);
  const { history, segments, turnTiming } = useMemo(
    () =>
      buildAgentStreamRenderModel({
        strategy,
        isPartial: isWeb && !isCompact,
        above: stream.history.slice(0, start),
        tail: presentation.showHistory(stream, start),
        head: stream.head,
        isTurnActive,
        activeTurnStartedAt: startedAt,
      }),
    [strategy, isCompact, presentation, stream, start, isTurnActive, startedAt],
  );
  const earlierParts = useSessionStore(
    ({ sessions }) => sessions.get(serverId)?.agentTimelineCursor.get(agentId)?.retainedRanges,
  );
  const [layOut] = useState(createStreamLayout);
  const layout = useMemo(
    () =>
      layOut({
        strategy,
        history,
        liveHead: segments.liveHead,
        isTurnActive,
        timingByAssistantId: turnTiming.byAssistantId,
        earlierParts,
      }),
    [layOut, strategy, history, segments, isTurnActive, turnTiming, earlierParts],
  );
  const renderRow = useCallback((item: StreamItem) => renderStreamRow(layout.of(item)), [layout]);

  const viewport = useRef<StreamViewportHandle>(null);
  useImperativeHandle(ref, () => ({ scrollToBottom: () => viewport.current?.scrollToBottom() }), []);
  const [isNearBottom, setNearBottom] = useState(true);

  const tellHistoryFailure = () => toast?.error(t("agentStream.historyLoadFailed"));
  const outline = useChatOutline({
    serverId,
    agentId,
    streamItems,
    enabled: chatOutlineEnabled && !isCompact,
    viewport,
    revealLoadedHistory,
    onJumpError: tellHistoryFailure,
  });
  const placeReader = useStableEvent((itemId: string | null) => {
    const read = [...segments.liveHead, ...history].find(({ id }) => id === itemId);
    outline.reading.setState({ seq: read?.timelineCursor?.seq ?? null });
  });

  const { cwd, workspaceId, capabilities } = context;
  const isGit = context.projectPlacement?.checkout.isGit ?? true;
  const openTarget = useStableEvent(
    (target: { path: string; lineStart?: number; lineEnd?: number }, disposition: string) =>
      openWorkspacePath({
        target,
        disposition,
        serverId,
        workspaceId,
        cwd,
        isGit,
        isCompact,
        onOpenWorkspaceFile,
        toast,
      }),
  );
  const openFilePath = useStableEvent((path: string) => openTarget({ path }, "preferred"));
  const copyAnswer = useStableEvent((item: StreamItem) => {
    // The beginning of an answer can be hidden.
    const rows = [...stream.history.slice(0, start), ...presentation.showHistory(stream, start), ...stream.head];
    return readAnswer(rows, item, layout);
  });
  const client = useHostRuntimeClient(serverId);
  const forkFromHere = useForkAgent({ serverId, agentId, toast });
  const pendingMessageIds = useStableValue(
    new Set(pendingMessageSubmissions.map(({ clientMessageId }) => clientMessageId)),
  );
  const agentCapabilities = useStableValue(capabilities);
  // Neither a subagent's conversation nor one that is yet to begin can be continued elsewhere.
  const fork = !isLive || !agentCapabilities ? null : forkFromHere;
  const owner = useMemo<StreamOwner>(
    () => ({
      serverId,
      agentId,
      client,
      cwd,
      capabilities: agentCapabilities,
      autoExpandReasoning,
      isLive,
      pendingMessageIds,
      memory,
      openFilePath,
      fork,
      readAnswer: copyAnswer,
    }),
    [
      serverId,
      agentId,
      client,
      cwd,
      agentCapabilities,
      autoExpandReasoning,
      isLive,
      pendingMessageIds,
      memory,
      openFilePath,
      fork,
      copyAnswer,
    ],
  );

  const permissions = [...pendingPermissions.values()].filter((permission) => permission.agentId === agentId);
  const { auxiliaryTurnFooter } = layout;
  const hasEnd = isTurnActive || auxiliaryTurnFooter !== null || permissions.length > 0;
  return (
    <StreamOwnerContext value={owner}>
      <AssistantFileLinkResolverProvider
        serverId={serverId}
        workspaceRoot={cwd.trim()}
        toast={toast}
        onOpenWorkspaceFile={openTarget}
      >
        <ToolCallSheetProvider>
          <View style={styles.view}>
            <MessageOuterSpacingProvider disableOuterSpacing>
              {strategy.render({
                agentId,
                segments,
                renderRow,
                liveAuxiliary: (hasEnd || bottomOverlayTailClearance > 0) && (
                  <StreamEnd
                    isTurnActive={isTurnActive}
                    runningStartedAt={turnTiming.runningStartedAt}
                    footerHost={auxiliaryTurnFooter}
                    permissions={permissions}
                    bottomClearance={bottomOverlayTailClearance}
                  />
                ),
                listEmptyComponent: hasEnd ? (
                  // What the agent asks stands where it will stand once the history has come above it.
                  isWeb && !isAuthoritativeHistoryReady && <View style={styles.roomForHistory} />
                ) : (
                  <EmptyStream serverId={serverId} isReady={isAuthoritativeHistoryReady} />
                ),
                viewportRef: viewport,
                onNearBottomChange: setNearBottom,
                onReadingPositionChange: placeReader,
                initialSpot,
                onLeave: (spot) => keepReadingSpot(agentId, spot),
                onNearHistoryStart: loadOlder,
                isLoadingOlderHistory: isLoadingOlder,
                hasOlderHistory: start > 0 || hasOlder,
                olderHistoryProgressKey: `${progressKey ?? "local"}:${start}`,
              })}
            </MessageOuterSpacingProvider>
            <ChatOutlineRail
              prompts={outline.prompts}
              reading={outline.reading}
              onJumpToPrompt={(seq) => void outline.jumpToPrompt(seq)}
            />
            <ScrollToBottomButton
              serverId={serverId}
              agentId={agentId}
              isNearBottom={isNearBottom}
              clearance={bottomOverlayControlClearance}
              scrollToBottom={() => viewport.current?.scrollToBottom()}
              onError={tellHistoryFailure}
            />
          </View>
        </ToolCallSheetProvider>
      </AssistantFileLinkResolverProvider>
    </StreamOwnerContext>
  );
}

const styles = StyleSheet.create(({ colors }) => ({
  view: { flex: 1, backgroundColor: colors.surface0 },
  roomForHistory: { flexGrow: 1 },
}));

import { useEffect, useRef, useState, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import { useStore } from "zustand";
import { HostRetry } from "@/chrome/host-absence/host-absence-notice";
import { useBlockMobilePanelOpenGestures } from "@/chrome/mobile-panels/mobile-panels-provider";
import { copyText } from "@/device/clipboard";
import { useAppActivelyVisible } from "@/device/use-app-actively-visible";
import { useHostRuntimeClient, useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { getPanelStore } from "@/panels/panel-state/panel-store";
import { useHostFeature } from "@/session/host-features";
import { sessionStore } from "@/session/session-store";
import {
  normalizeWorkspaceFileLocation,
  type WorkspaceFileLocation,
} from "@/session/workspace-tabs/workspace-file-location";
import { AfterAMoment } from "@/ui/after-a-moment";
import { LoadingSpinner } from "@/ui/controls/activity-indicator";
import { useKeyboardActionHandler } from "@/ui/keyboard/use-keyboard-action-handler";
import { useKeyboardShiftStyle } from "@/ui/keyboard/keyboard-shift";
import { AnimatedView, scheduleOnRN, useAnimatedReaction } from "@/ui/animation";
import { useToast } from "@/ui/overlays/toast";
import { useRetainedPanelActive } from "@/ui/retained-panel";
import { useSettings } from "@/ui/settings/use-settings";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { TerminalFind, type TerminalFindHandle } from "../find/terminal-find";
import { terminalFileLinks } from "../links/terminal-file-links";
import { shouldShowTerminalLoadingOverlay } from "../renderer/renderer-readiness";
import { TerminalEmulator } from "../renderer/terminal-emulator";
import { toXtermTheme } from "../renderer/terminal-theme";
import { TerminalFloatingCopyAction } from "./terminal-action-button";
import { TerminalPaneModel, type TerminalPlace } from "./terminal-pane-model";
import { TerminalVirtualKeyboard } from "./terminal-virtual-keyboard";

interface Props extends TerminalPlace {
  isWorkspaceFocused: boolean;
  /** The pane that holds this tab is the one in use. */
  isPaneFocused: boolean;
  takesKeyboard: boolean;
  /** It stands beside the tab in use. */
  isInExplorer: boolean;
  onOpenFileExplorer: () => void;
  onOpenWorkspaceFile: (request: { location: WorkspaceFileLocation; disposition: string }) => void;
}

/** One terminal of a workspace. It shows the same one for good: give it a key. */
export function TerminalPane({ isWorkspaceFocused, isPaneFocused, takesKeyboard, ...props }: Props) {
  const { serverId, cwd, terminalId, isInExplorer, onOpenFileExplorer, onOpenWorkspaceFile } = props;
  const { t } = useTranslation();
  const toast = useToast();
  const { colors } = useUnistyles().theme;
  const [model] = useState(() => new TerminalPaneModel({ serverId, cwd, terminalId }));
  // Taken out first: React Compiler leaves a component as it is where `ref` is given `model.setRenderer`.
  const { streamKey, setRenderer } = model;
  const find = useRef<TerminalFindHandle>(null);
  const state = useStore(model.store);
  const { rendererReadyStreamKey, streamError, isAttaching, hasSelection } = state;

  const client = useHostRuntimeClient(serverId);
  const isConnected = useHostRuntimeIsConnected(serverId);
  const supportsRestoreModes = useHostFeature(serverId, "terminal-restore-modes");
  const supportsInputModeReplay = useHostFeature(serverId, "terminal-input-mode-replay");
  const supportsSizeOwnership = useHostFeature(serverId, "terminal-size-ownership");
  const isAppActivelyVisible = useAppActivelyVisible();
  const isCompact = useIsCompactFormFactor();
  const isActive = useRetainedPanelActive() && isWorkspaceFocused;
  const scrollbackLines = useSettings(({ terminalScrollbackLines }) => terminalScrollbackLines);
  const fontFamily = useSettings(({ monoFontFamily }) => monoFontFamily).trim();
  const fontSize = useSettings(({ codeFontSize }) => codeFontSize);
  const [keyboardHeight, setKeyboardHeight] = useState(0);

  useEffect(() => {
    const view = { isActive, isPaneFocused, takesKeyboard, isAppActivelyVisible, isCompact };
    const host = { client, isConnected, supportsRestoreModes, supportsSizeOwnership };
    model.update({ ...view, ...host, scrollbackLines });
  });
  useEffect(() => () => model.release(), [model]);
  useFocusedTerminal({ serverId, terminalId, isFocused: isActive && isPaneFocused });
  // What leads back to the message field in an agent's tab leads back to the shell in this one.
  useKeyboardActionHandler({
    handlerId: `terminal:${serverId}:${terminalId}`,
    actions: ["message-input.focus"],
    enabled: isActive && isPaneFocused && !isInExplorer,
    priority: 100,
    handle() {
      model.requestFocus();
      return true;
    },
  });

  const isBehindPanel = useStore(getPanelStore(), ({ mobilePanel }) => mobilePanel.target !== "agent");
  useEffect(() => {
    if (isCompact && isWorkspaceFocused && isBehindPanel) model.renderer?.blur();
  }, [model, isCompact, isWorkspaceFocused, isBehindPanel]);
  useBlockMobilePanelOpenGestures(isCompact && isWorkspaceFocused && isPaneFocused && hasSelection);

  const isLoading = shouldShowTerminalLoadingOverlay({
    isWorkspaceFocused: isActive,
    isRendererUnavailable: state.isRendererUnavailable,
    hasStreamError: streamError !== null,
    isAttaching,
    rendererReadyStreamKey,
    terminalStreamKey: streamKey,
  });
  function leaveFor(show: () => void): void {
    if (!isCompact) return;
    model.renderer?.blur();
    show();
  }

  return (
    <KeyboardFrame
      enabled={isCompact}
      onKeyboardHeight={(height) => {
        setKeyboardHeight(height);
        model.keyboardMoved();
      }}
    >
      <View style={styles.output}>
        <TerminalEmulator
          ref={setRenderer}
          streamKey={streamKey}
          supportsTerminalInputModeReplay={supportsInputModeReplay}
          xtermTheme={toXtermTheme(colors.terminal)}
          scrollbackLines={scrollbackLines}
          fontFamily={fontFamily || undefined}
          fontSize={fontSize}
          keyboardInset={isCompact ? keyboardHeight : 0}
          isKeyboardVisible={keyboardHeight > 0}
          swipeGesturesEnabled={isCompact}
          initialSnapshot={model.lastSnapshot}
          pendingModifiers={state.pendingModifiers}
          focusRequestToken={state.focusRequestToken}
          resizeRequestToken={state.resizeRequestToken}
          onRendererReadyChange={(change) => {
            if (!change.isReady && change.streamKey === streamKey) find.current?.reset();
            model.rendererReady(change);
          }}
          onFellBehind={() => model.followAnew()}
          onInput={(data) => model.typeText(data)}
          onTerminalKey={(key) => model.typeKey(key)}
          onResize={(request) => model.resized(request)}
          onFocus={() => model.focused()}
          onInputModeChange={(modes) => model.setInputModes(modes)}
          onSelectionChange={(isSelected) => model.setSelection(isSelected)}
          onPendingModifiersConsumed={() => model.releaseModifiers()}
          onFindRequest={() => find.current?.open()}
          onFindResult={(result) => find.current?.update(result)}
          onResolveLocalFileLink={async ({ text }) =>
            (await terminalFileLinks.current?.({ text, cwd, client })) ?? null
          }
          onOpenLocalFileLink={(target, disposition) => {
            const location = normalizeWorkspaceFileLocation(target);
            if (location) onOpenWorkspaceFile({ location, disposition });
          }}
          onSwipeLeft={() => leaveFor(onOpenFileExplorer)}
          onSwipeRight={() => leaveFor(getPanelStore().getState().showMobileAgentList)}
        />
        <TerminalFind
          ref={find}
          getRenderer={() => model.renderer}
          active={isActive && isPaneFocused && rendererReadyStreamKey === streamKey}
          focusTerminal={() => model.requestFocus()}
        />
        {isConnected && isLoading && (
          <AfterAMoment>
            <View pointerEvents="none" testID="terminal-attach-loading" style={styles.loading}>
              <LoadingSpinner size="small" color={colors.foregroundMuted} />
            </View>
          </AfterAMoment>
        )}
        {!(client && isConnected) && (
          <View pointerEvents="box-none" style={styles.disconnected}>
            <View pointerEvents="box-none" style={styles.disconnectedNotice}>
              <Text role="status" style={styles.disconnectedText}>
                {t("workspace.terminal.hostDisconnected")}
              </Text>
              <HostRetry serverId={serverId} />
            </View>
          </View>
        )}
        {isCompact && hasSelection && (
          <View style={styles.copy}>
            <TerminalFloatingCopyAction
              hasSelection={hasSelection}
              onCopy={() =>
                model.renderer
                  ?.copySelection({ writeText: copyText })
                  .catch(() => toast.error(t("workspace.tabs.toasts.copyFailed")))
              }
            />
          </View>
        )}
      </View>
      {streamError !== null && (
        <Text role="alert" numberOfLines={2} style={styles.error}>
          {streamError}
        </Text>
      )}
      {isCompact && <TerminalVirtualKeyboard model={model} isKeyboardVisible={keyboardHeight > 0} />}
    </KeyboardFrame>
  );
}

/** The host need not call for attention to a terminal that someone is looking at. */
function useFocusedTerminal({
  serverId,
  terminalId,
  isFocused,
}: {
  serverId: string;
  terminalId: string;
  isFocused: boolean;
}): void {
  useEffect(() => {
    if (!isFocused) return;
    const { setFocusedTerminalId, getSession } = sessionStore.getState();
    setFocusedTerminalId(serverId, terminalId);
    return () => {
      if (getSession(serverId)?.focusedTerminalId === terminalId) setFocusedTerminalId(serverId, null);
    };
  }, [serverId, terminalId, isFocused]);
}

/** Stays clear of the keyboard on the screen, and tells of its height. */
function KeyboardFrame({
  enabled,
  onKeyboardHeight,
  children,
}: {
  enabled: boolean;
  onKeyboardHeight: (height: number) => void;
  children: ReactNode;
}) {
  const { shift, style } = useKeyboardShiftStyle({ mode: "padding", enabled });
  useAnimatedReaction(
    () => Math.round(shift.get()),
    (height, previous) => {
      if (height !== previous && (previous !== null || height > 0)) scheduleOnRN(onKeyboardHeight, height);
    },
    [shift, onKeyboardHeight],
  );
  return <AnimatedView style={[styles.pane, style]}>{children}</AnimatedView>;
}

const styles = StyleSheet.create((theme) => ({
  pane: { flex: 1, minHeight: 0, backgroundColor: theme.colors.terminal.background },
  output: { flex: 1, minHeight: 0 },
  loading: {
    ...StyleSheet.absoluteFillObject,
    alignItems: "center",
    justifyContent: "center",
    backgroundColor: "rgba(0, 0, 0, 0.16)",
  },
  disconnected: { ...StyleSheet.absoluteFillObject, alignItems: "center", justifyContent: "center" },
  disconnectedNotice: {
    flexDirection: "row",
    alignItems: "center",
    gap: theme.spacing[3],
    paddingHorizontal: theme.spacing[4],
    paddingVertical: theme.spacing[2],
    borderWidth: 1,
    borderColor: theme.colors.border,
    borderRadius: theme.borderRadius.lg,
    backgroundColor: theme.colors.popover,
  },
  disconnectedText: { ...theme.text.body, color: theme.colors.foregroundMuted },
  copy: { position: "absolute", right: theme.spacing[3], bottom: theme.spacing[3], zIndex: 20 },
  error: {
    ...theme.text.body,
    color: theme.colors.destructive,
    paddingHorizontal: theme.spacing[3],
    paddingVertical: theme.spacing[2],
  },
}));

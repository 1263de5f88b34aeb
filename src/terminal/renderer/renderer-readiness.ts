import type { TerminalRendererReadyChange } from "./terminal-renderer";

/** The terminal whose renderer is ready, by its stream key. */
export function applyTerminalRendererReadyChange(
  previousKey: string | null,
  { streamKey, isReady }: TerminalRendererReadyChange,
): string | null {
  if (isReady) return streamKey;
  return previousKey === streamKey ? null : previousKey;
}

export function shouldReplayTerminalSnapshotForRenderer({
  change,
  terminalStreamKey,
}: {
  change: TerminalRendererReadyChange;
  terminalStreamKey: string;
}): boolean {
  return change.isReady && change.streamKey === terminalStreamKey;
}

interface StreamPlace {
  terminalStreamKey: string;
  rendererReadyStreamKey: string | null;
  /** Someone can see the terminal. */
  isWorkspaceFocused: boolean;
}

/** The terminal to follow now: none until it can be drawn, or while it is out of sight. */
export function resolveTerminalStreamTarget({
  terminalId,
  terminalStreamKey,
  rendererReadyStreamKey,
  isWorkspaceFocused,
}: StreamPlace & { terminalId: string }): string | null {
  return isWorkspaceFocused && rendererReadyStreamKey === terminalStreamKey ? terminalId : null;
}

export function shouldShowTerminalLoadingOverlay({
  isWorkspaceFocused,
  isRendererUnavailable,
  hasStreamError,
  isAttaching,
  rendererReadyStreamKey,
  terminalStreamKey,
}: StreamPlace & { isRendererUnavailable: boolean; hasStreamError: boolean; isAttaching: boolean }): boolean {
  const isWaiting = isAttaching || rendererReadyStreamKey !== terminalStreamKey;
  return isWorkspaceFocused && !isRendererUnavailable && !hasStreamError && isWaiting;
}

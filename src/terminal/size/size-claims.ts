import { terminalSizesEqual, type TerminalSize } from "./terminal-size";

/** What has to come together before a device may set a terminal's size. */
export interface TerminalClaimReadiness {
  isWorkspaceFocused: boolean;
  isPaneFocused: boolean;
  isAppActivelyVisible: boolean;
  isClientReady: boolean;
  isConnected: boolean;
  isRendererReady: boolean;
}

/** A terminal has the size of the pane that someone works in, on whatever device that is. */
export function canRequestFocusClaim(readiness: TerminalClaimReadiness): boolean {
  return readiness.isPaneFocused && readiness.isAppActivelyVisible && canSendSize(readiness);
}

const canSendSize = ({ isWorkspaceFocused, isClientReady, isConnected, isRendererReady }: TerminalClaimReadiness) =>
  isWorkspaceFocused && isClientReady && isConnected && isRendererReady;

/**
 * What to tell the host of a pane's new size. An "update" leaves it to the host, which knows whose size holds; one that
 * does not know would take any size, so it only hears of claims.
 */
export function resolveTerminalResizeClaim({
  size,
  previousSentSize,
  shouldClaim,
  forceClaim,
  supportsTerminalSizeOwnership,
  readiness,
}: {
  size: TerminalSize;
  previousSentSize: TerminalSize | null;
  shouldClaim: boolean;
  forceClaim: boolean;
  supportsTerminalSizeOwnership: boolean;
  readiness: TerminalClaimReadiness;
}): { shouldSend: boolean; intent: "claim" | "update" } {
  const isNew = !terminalSizesEqual(size, previousSentSize);
  if ((shouldClaim || forceClaim) && canRequestFocusClaim(readiness))
    return { shouldSend: isNew || forceClaim, intent: "claim" };
  return { shouldSend: isNew && supportsTerminalSizeOwnership && canSendSize(readiness), intent: "update" };
}

/**
 * The size is claimed once each time that the person comes to a terminal, so that two devices don't keep taking it from
 * each other.
 */
export interface TerminalFocusClaimState {
  /** The terminal's stream key, as long as its claim is on the way. */
  requestedKey: string | null;
  claimedKey: string | null;
}

export const EMPTY_FOCUS_CLAIM_STATE: TerminalFocusClaimState = { requestedKey: null, claimedKey: null };

export function reconcileFocusClaim(
  state: TerminalFocusClaimState,
  { key, canRequest }: { key: string | null; canRequest: boolean },
): { state: TerminalFocusClaimState; shouldRequest: boolean } {
  if (key === null || !canRequest) return { state: EMPTY_FOCUS_CLAIM_STATE, shouldRequest: false };
  if (key === state.requestedKey || key === state.claimedKey) return { state, shouldRequest: false };
  return { state: { requestedKey: key, claimedKey: null }, shouldRequest: true };
}

export function settleFocusClaim(
  state: TerminalFocusClaimState,
  { key, sent }: { key: string; sent: boolean },
): TerminalFocusClaimState {
  return state.requestedKey === key ? { requestedKey: null, claimedKey: sent ? key : null } : state;
}

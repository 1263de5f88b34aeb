interface OpenTurn {
  phase: "open";
  /** The daemon's id; null while it is not known. */
  turnId: string | null;
  startedAt: Date | null;
  /** Which request to stop it is under way. */
  cancellationRequestId: number | null;
}

/** An agent's turn. Never changed in place. */
export type TurnLiveness = { phase: "idle"; cancellationRequestId: null } | OpenTurn;

export const TURN_LIVENESS_IDLE: TurnLiveness = { phase: "idle", cancellationRequestId: null };

export type TurnLivenessEvent =
  | { type: "stream_open"; turn: { turnId: string | null; startedAt: Date } }
  | { type: "stream_close"; turnId: string | null }
  | { type: "cancellation_started" | "cancellation_settled"; requestId: number }
  /** A fresh record of the agent. */
  | { type: "snapshot"; activeTurn: { turnId: string | null; startedAt: Date | null } | null };

/** Gives the same turn back when the event changes nothing. */
export function reduceTurnLiveness(turn: TurnLiveness, event: TurnLivenessEvent): TurnLiveness {
  switch (event.type) {
    case "stream_open":
      return openTurn(turn, event.turn);
    case "stream_close":
      // A late word about an earlier turn does not end this one.
      return turn.phase === "open" && event.turnId && turn.turnId && event.turnId !== turn.turnId
        ? turn
        : TURN_LIVENESS_IDLE;
    case "cancellation_started":
      return turn.phase === "open" ? { ...turn, cancellationRequestId: event.requestId } : turn;
    case "cancellation_settled":
      return turn.phase === "open" && turn.cancellationRequestId === event.requestId
        ? { ...turn, cancellationRequestId: null }
        : turn;
    case "snapshot":
      return event.activeTurn ? openTurn(turn, event.activeTurn) : TURN_LIVENESS_IDLE;
  }
}

/** Not every word about a turn names it. */
export const isSameTurn = (one: string | null, other: string | null): boolean =>
  one === null || other === null || one === other;

/** A request to stop belongs to the turn that it was made in. */
function openTurn(before: TurnLiveness, { turnId, startedAt }: Pick<OpenTurn, "turnId" | "startedAt">): TurnLiveness {
  if (before.phase === "idle") return { phase: "open", turnId, startedAt, cancellationRequestId: null };
  const cancellationRequestId = isSameTurn(before.turnId, turnId) ? before.cancellationRequestId : null;
  const isUnchanged =
    before.turnId === turnId &&
    before.startedAt?.getTime() === startedAt?.getTime() &&
    before.cancellationRequestId === cancellationRequestId;
  return isUnchanged ? before : { phase: "open", turnId, startedAt, cancellationRequestId };
}

/** What a screen shows of a turn. */
export interface TurnPresentation {
  isActive: boolean;
  isCancelling: boolean;
  startedAt: Date | null;
  turnId: string | null;
}

/** A prompt on its way already counts as work, though the turn that it will start is not open yet. */
export function resolveTurnPresentation(turn: TurnLiveness, hasActiveSubmissions: boolean): TurnPresentation {
  if (turn.phase === "idle") {
    return { isActive: hasActiveSubmissions, isCancelling: false, startedAt: null, turnId: null };
  }
  const { turnId, startedAt, cancellationRequestId } = turn;
  return { isActive: true, isCancelling: cancellationRequestId !== null, startedAt, turnId };
}

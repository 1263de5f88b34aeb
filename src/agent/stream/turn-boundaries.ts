import type { StreamItem } from "@/session/timeline/stream-item";

/** Whether both belong to one turn; `later` stands below. Where a host names no turns, each prompt begins one. */
export function continuesTurn(earlier: StreamItem | undefined, later: StreamItem | undefined): boolean {
  if (!earlier || !later) return false;
  if (earlier.turnId && later.turnId) return earlier.turnId === later.turnId;
  return later.kind !== "user_message";
}

/** Whether both belong to one answer. It can take several turns, and ends where a prompt begins a new one. */
export function continuesResponse(earlier: StreamItem | undefined, later: StreamItem | undefined): boolean {
  return continuesTurn(earlier, later) || (!!earlier && !!later && later.kind !== "user_message");
}

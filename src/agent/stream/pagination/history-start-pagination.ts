/** So near to the oldest row, older ones are fetched. */
const HISTORY_START_THRESHOLD_PX = 96;

/**
 * When a conversation asks for what is older. "dormant": never before the reader's first gesture. "latched": near the
 * beginning, and yet nothing is asked for until the reader moves away or makes another gesture.
 */
export type HistoryStartPaginationState =
  | { status: "dormant" | "ready" | "latched" }
  /** The request counts as seen once the loading flag was up. */
  | { status: "loading"; requestedProgressKey: string; requestObserved: boolean }
  /** Older rows have come in, and the layout comes to rest. */
  | { status: "settling"; loadedProgressKey: string };

export interface HistoryStartPaginationInput {
  /** From the edge of what is seen to the oldest row. */
  distanceFromHistoryStart: number;
  hasOlderHistory: boolean;
  isLoadingOlderHistory: boolean;
  /** Whether the viewport has been measured. */
  isReady: boolean;
  /** Changes whenever older rows have come. */
  progressKey: string | null;
}

/** The state is the very same object when nothing has changed. */
export interface HistoryStartPaginationStep {
  state: HistoryStartPaginationState;
  shouldLoad: boolean;
}

export function createHistoryStartPaginationState(): HistoryStartPaginationState {
  return { status: "dormant" };
}

/** Whether older rows are on their way, or have just come. */
export function isHistoryStartLoadingOperation({ status }: HistoryStartPaginationState): boolean {
  return status === "loading" || status === "settling";
}

/** At the beginning of a reader's gesture. */
export function rearmHistoryStartPagination(state: HistoryStartPaginationState): HistoryStartPaginationState {
  return state.status === "dormant" || state.status === "latched" ? { status: "ready" } : state;
}

/** For a request that came to nothing. A late answer ends only the request that it belongs to. */
export function abandonHistoryStartPaginationRequest(
  state: HistoryStartPaginationState,
  progressKey: string,
): HistoryStartPaginationState {
  const isItsOwn = state.status === "loading" && !state.requestObserved && state.requestedProgressKey === progressKey;
  return isItsOwn ? { status: "latched" } : state;
}

/** For each measurement of the viewport. */
export function evaluateHistoryStartPagination(
  state: HistoryStartPaginationState,
  input: HistoryStartPaginationInput,
): HistoryStartPaginationStep {
  switch (state.status) {
    case "dormant":
    case "settling":
      return stay(state);
    case "ready":
      return isNear(input) ? load(state, input) : stay(state);
    case "latched":
      return isNear(input) ? stay(state) : stay({ status: "ready" });
    case "loading":
      return stay(followRequest(state, input));
  }
}

/** Once the layout has come to rest: the next page may be due at once. */
export function settleHistoryStartPagination(
  state: HistoryStartPaginationState,
  input: HistoryStartPaginationInput,
): HistoryStartPaginationStep {
  if (state.status !== "settling") return stay(state);
  return isNear(input) ? load({ status: "latched" }, input) : stay({ status: "ready" });
}

function followRequest(
  state: Extract<HistoryStartPaginationState, { status: "loading" }>,
  { progressKey, isLoadingOlderHistory, hasOlderHistory }: HistoryStartPaginationInput,
): HistoryStartPaginationState {
  if (progressKey !== null && progressKey !== state.requestedProgressKey)
    return { status: "settling", loadedProgressKey: progressKey };
  if (isLoadingOlderHistory) return state.requestObserved ? state : { ...state, requestObserved: true };
  const hasEnded = !hasOlderHistory || (state.requestObserved && progressKey !== null);
  return hasEnded ? { status: "latched" } : state;
}

function isNear({ distanceFromHistoryStart }: HistoryStartPaginationInput): boolean {
  return distanceFromHistoryStart <= HISTORY_START_THRESHOLD_PX;
}

function stay(state: HistoryStartPaginationState): HistoryStartPaginationStep {
  return { state, shouldLoad: false };
}

/** Asks for the next page, or goes on as `otherwise` where there is none to ask for. */
function load(
  otherwise: HistoryStartPaginationState,
  { isReady, hasOlderHistory, isLoadingOlderHistory, progressKey }: HistoryStartPaginationInput,
): HistoryStartPaginationStep {
  if (!isReady || !hasOlderHistory || isLoadingOlderHistory || progressKey === null) return stay(otherwise);
  return {
    state: { status: "loading", requestedProgressKey: progressKey, requestObserved: false },
    shouldLoad: true,
  };
}

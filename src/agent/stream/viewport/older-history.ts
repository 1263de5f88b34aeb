import {
  abandonHistoryStartPaginationRequest,
  createHistoryStartPaginationState,
  evaluateHistoryStartPagination,
  isHistoryStartLoadingOperation,
  rearmHistoryStartPagination,
  settleHistoryStartPagination,
  type HistoryStartPaginationInput,
  type HistoryStartPaginationStep,
} from "../pagination/history-start-pagination";
import { createHistoryStartSettleScheduler } from "../pagination/history-start-settle-scheduler";

/** After a request that brought nothing, another gesture makes the next one only so much later. */
const PAUSE_MS = 5000;

interface Options {
  /** Null while the view can't be measured. */
  measure(): HistoryStartPaginationInput | null;
  load(): Promise<boolean>;
  onBusyChange(isBusy: boolean): void;
}

/** Asks for older rows when the reader comes near the oldest one. */
export class OlderHistory {
  readonly #options: Options;
  #state = createHistoryStartPaginationState();
  /** The last request that has ended. */
  #ended: { progressKey: string; at: number } | undefined;
  readonly #settling = createHistoryStartSettleScheduler({
    settleFrames: 2,
    requestFrame: requestAnimationFrame,
    cancelFrame: cancelAnimationFrame,
    isSettling: () => this.#state.status === "settling",
    isLoading: () => this.#options.measure()?.isLoadingOlderHistory ?? false,
    onSettle: () => {
      const input = this.#options.measure();
      if (input) this.#apply(settleHistoryStartPagination(this.#state, input), input);
    },
  });

  constructor(options: Options) {
    this.#options = options;
  }

  /** To be called whenever the view has moved, or what is known of older rows has changed. */
  evaluate(): void {
    const input = this.#options.measure();
    if (!input) return;
    this.#apply(evaluateHistoryStartPagination(this.#state, input), input);
    if (this.#state.status === "settling") this.#settling.schedule();
  }

  /**
   * To be called when the reader scrolls towards older rows; none are loaded before the first such gesture. A turning
   * wheel causes many calls, and a host that has just refused is not asked again at each of them.
   */
  rearm(): void {
    if (this.#isRefused()) return;
    const state = rearmHistoryStartPagination(this.#state);
    if (state === this.#state) return;
    this.#state = state;
    this.evaluate();
  }

  pause(): void {
    this.#settling.cancel();
  }

  #apply({ state, shouldLoad }: HistoryStartPaginationStep, { progressKey }: HistoryStartPaginationInput): void {
    const wasBusy = isHistoryStartLoadingOperation(this.#state);
    this.#state = state;
    const isBusy = isHistoryStartLoadingOperation(state);
    if (isBusy !== wasBusy) this.#options.onBusyChange(isBusy);
    if (shouldLoad && progressKey !== null) void this.#load(progressKey);
  }

  #isRefused(): boolean {
    const { progressKey, at } = this.#ended ?? { at: -Infinity };
    return performance.now() - at < PAUSE_MS && this.#options.measure()?.progressKey === progressKey;
  }

  async #load(progressKey: string): Promise<void> {
    const wasAsked = await this.#options.load();
    this.#ended = { progressKey, at: performance.now() };
    if (wasAsked) return;
    const state = abandonHistoryStartPaginationRequest(this.#state, progressKey);
    if (state === this.#state) return;
    this.#state = state;
    this.#options.onBusyChange(false);
  }
}

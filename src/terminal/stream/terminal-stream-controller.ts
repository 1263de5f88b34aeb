/*
 * Switches a viewer between terminal streams and turns what a stream says into callbacks. A switch
 * has a fixed order: let go of the old subscription, report that attaching has begun, claim a
 * size, observe. The id and the subscription are the shared state that later events are checked
 * against: data passes only under the id held, while an answer or an exit counts only from the
 * subscription held. A failure or an exit clears the id, which lets the owner ask for the same
 * terminal again.
 */
import { toErrorMessage } from "@/base/error-message";
import type { DaemonClient } from "@/client/daemon-client";
import type { TerminalStreamMessage } from "@/client/terminals/terminal-stream-router";
import { i18n } from "@/i18n/i18n";
import type { TerminalRestore } from "@/protocol/terminal-messages";
import type { TerminalState } from "@/protocol/terminal-records";
import type { TerminalSize } from "../size/terminal-size";

export type TerminalClient = Pick<DaemonClient, "sendTerminalInput" | "observeTerminal">;
type Subscription = ReturnType<TerminalClient["observeTerminal"]>;

export interface TerminalStreamStatus {
  /** The one that this is about. */
  terminalId: string | null;
  isAttaching: boolean;
  error: string | null;
}

export interface TerminalStreamControllerOptions {
  client: TerminalClient;
  /** Claimed before the terminal is followed, unless the restore options name a size. */
  getPreferredSize: () => TerminalSize | null;
  /** Asked once each time. */
  getRestoreOptions?: () => TerminalRestore | undefined;
  onSnapshot: (snapshot: { terminalId: string; state: TerminalState }) => void;
  onRestore?: (restored: { terminalId: string; data: Uint8Array }) => void;
  onOutput: (output: { terminalId: string; data: Uint8Array }) => void;
  /** The terminal's program has ended, and not only the stream. */
  onExit?: (terminalId: string) => void;
  onStatusChange?: (status: TerminalStreamStatus) => void;
}

/**
 * Follows one terminal of one host at a time, and hands on at once what comes from it. It never tries again by itself:
 * its owner has to ask for the same terminal once more.
 */
export class TerminalStreamController {
  readonly #options: TerminalStreamControllerOptions;
  /**
   * Set before there is a subscription, so data that arrives while `observeTerminal` is still
   * running already gets through.
   */
  #terminalId: string | null = null;
  #subscription: Subscription | null = null;
  #isDisposed = false;

  constructor(options: TerminalStreamControllerOptions) {
    this.#options = options;
  }

  /** Null or "" for none. */
  setTerminal({ terminalId }: { terminalId: string | null }): void {
    if (this.#isDisposed || terminalId === this.#terminalId) return;
    this.#leaveFor(terminalId);
    if (!terminalId) return this.#report({ terminalId: null });
    const { client, getRestoreOptions, getPreferredSize } = this.#options;
    const restore = getRestoreOptions?.();
    this.#report({ terminalId, isAttaching: true });
    try {
      // A size in the restore options wins, and the preferred one is then not asked for. With
      // neither, the terminal is followed without a claim.
      const size = restore?.size ?? getPreferredSize();
      // First of all, so that the host draws its answer in this size.
      if (size) client.sendTerminalInput(terminalId, { type: "resize", ...size, intent: "claim" });
      const receive = (message: TerminalStreamMessage) => this.#receive(message);
      this.#follow(terminalId, client.observeTerminal(terminalId, receive, restore && { restore }));
    } catch (error) {
      // The id was set before the throw, so it has to be cleared here too, or the next request for
      // this terminal would be ignored.
      this.#failAttach(terminalId, error);
    }
  }

  dispose(): void {
    if (this.#isDisposed) return;
    this.#isDisposed = true;
    this.#leaveFor(null);
    // Still goes out, since `#report` does not look at `#isDisposed`. It is the last one: later
    // requests return early and no subscription is current any more.
    this.#report({ terminalId: null });
  }

  #follow(terminalId: string, subscription: Subscription): void {
    this.#subscription = subscription;
    // Compares the subscription and not the id: after "a", "b" and "a" again the id matches once
    // more, but the first subscription is not the one held.
    const isCurrent = () => this.#subscription === subscription;
    subscription.subscribe({
      snapshot() {},
      update: (message) => {
        if (message.type !== "terminal_stream_exit" || !isCurrent()) return;
        const { error } = message.payload;
        // A text means that the stream broke, and `onExit` is not called. An empty or absent one
        // means that the program ended.
        if (error) this.#failAttach(terminalId, new Error(error));
        else this.#handleTerminalExit(terminalId);
      },
    });
    subscription.ready.then(
      ({ error }) => {
        if (!isCurrent()) return;
        // An answer can carry an error without the promise being rejected, so the id is cleared
        // here as well.
        if (error) this.#terminalId = null;
        this.#report({ terminalId, error });
      },
      (error: unknown) => {
        if (isCurrent()) this.#failAttach(terminalId, error);
      },
    );
  }

  #receive(message: TerminalStreamMessage): void {
    const { terminalId } = message;
    if (this.#isDisposed || terminalId !== this.#terminalId) return;
    const { onSnapshot, onRestore, onOutput } = this.#options;
    if (message.type === "snapshot") return onSnapshot({ terminalId, state: message.state });
    const { data } = message;
    // Empty chunks are dropped. Restored data without an `onRestore` callback goes nowhere; it
    // does not fall back to `onOutput`.
    if (data.length > 0) (message.type === "restore" ? onRestore : onOutput)?.({ terminalId, data });
  }

  #handleTerminalExit(terminalId: string): void {
    if (this.#isDisposed || terminalId !== this.#terminalId) return;
    this.#options.onExit?.(terminalId);
    this.#leaveFor(null);
    this.#report({ terminalId, error: "Terminal exited" });
  }

  #failAttach(terminalId: string, error: unknown): void {
    // Comes before the report, so that an owner who asks again from within `onStatusChange` is not
    // stopped by the old id.
    this.#leaveFor(null);
    const text = error instanceof Error ? toErrorMessage(error) : i18n.t("workspace.terminal.unableToSubscribe");
    this.#report({ terminalId, error: text });
  }

  /** From now on nothing that the last terminal says counts. */
  #leaveFor(terminalId: string | null): void {
    const subscription = this.#subscription;
    // Both fields change before the release is called, so an exit that the release sets off is
    // already out of date.
    this.#terminalId = terminalId;
    this.#subscription = null;
    subscription
      ?.release()
      .catch((error: unknown) => console.error("[TerminalStreamController] Failed to release a terminal", error));
  }

  #report({ terminalId, isAttaching = false, error = null }: Partial<TerminalStreamStatus>): void {
    this.#options.onStatusChange?.({ terminalId: terminalId ?? null, isAttaching, error });
  }
}

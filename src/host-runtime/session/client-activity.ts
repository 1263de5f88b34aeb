import type { DaemonClient } from "@/client/daemon-client";
import { isWeb } from "@/device/is-web";
import { watchUserActivity } from "@/device/user-activity";
import type { SessionState } from "@/session/session-state";
import { sessionStore } from "@/session/session-store";

const REPORT_INTERVAL_MS = 15_000;

/**
 * Tells the host what the person looks at and when they last did something, so that it notifies them where they are:
 * whenever that changes, and now and then while the app is visible.
 */
export class ClientActivity {
  readonly #serverId: string;
  readonly #client: DaemonClient;
  readonly #activity = watchUserActivity();
  readonly #endings: (() => void)[];
  #isVisible = true;
  #timer: ReturnType<typeof setInterval> | undefined;
  #focused: Pick<SessionState, "focusedAgentId" | "focusedTerminalId">;

  constructor(serverId: string, client: DaemonClient) {
    this.#serverId = serverId;
    this.#client = client;
    this.#focused = this.#readFocused();
    this.#endings = [
      client.subscribeConnectionStatus(() => this.#report()),
      sessionStore.subscribe(() => {
        // From one tab to the next, for a moment nothing is looked at.
        if (this.#hasLookedElsewhere()) queueMicrotask(() => this.#reportFocused());
      }),
    ];
    this.#schedule();
  }

  setVisible(isVisible: boolean): void {
    if (this.#isVisible === isVisible) return;
    this.#isVisible = isVisible;
    this.#schedule();
    this.#report();
  }

  end(): void {
    this.#activity.stop();
    clearInterval(this.#timer);
    for (const end of this.#endings) end();
  }

  #schedule(): void {
    clearInterval(this.#timer);
    this.#timer = this.#isVisible ? setInterval(() => this.#report(), REPORT_INTERVAL_MS) : undefined;
  }

  #readFocused() {
    const { focusedAgentId = null, focusedTerminalId = null } =
      sessionStore.getState().sessions.get(this.#serverId) ?? {};
    return { focusedAgentId, focusedTerminalId };
  }

  #hasLookedElsewhere(): boolean {
    const { focusedAgentId, focusedTerminalId } = this.#readFocused();
    return focusedAgentId !== this.#focused.focusedAgentId || focusedTerminalId !== this.#focused.focusedTerminalId;
  }

  #reportFocused(): void {
    if (!this.#hasLookedElsewhere()) return;
    this.#focused = this.#readFocused();
    this.#report();
  }

  #report(): void {
    if (!this.#client.isConnected) return;
    this.#client.sendHeartbeat({
      deviceType: isWeb ? "web" : "mobile",
      ...this.#focused,
      appVisible: this.#isVisible,
      lastActivityAt: this.#activity.getLast().toISOString(),
    });
  }
}

import type { z } from "zod";
import { Listeners } from "../../src/base/listeners.ts";
import type { ClientHeartbeatMessageSchema } from "../../src/protocol/connection-messages.ts";

type Said = z.infer<typeof ClientHeartbeatMessageSchema>;
type Heartbeat = Pick<Said, "appVisible" | "lastActivityAt"> & Partial<Pick<Said, "focusedAgentId">>;

/** In milliseconds. Whoever has done nothing for longer may have gone. */
const longestRest = 60_000;
/** A visible app speaks up every 15 seconds, and one whose line is down may be about to come back. */
const longestSilence = 60_000;

/** At which clients somebody sits, by what these say themselves. */
export class Presence {
  /** Tells at which client somebody sits, whenever that says so. */
  readonly signs = new Listeners<object>();
  readonly #clients = new WeakMap<object, Heartbeat & { activeAt: number }>();
  /** By client, the agent that its visible app shows. */
  readonly #shown = new Map<object, { agentId: string; at: number; isGone: boolean }>();

  note(client: object, { appVisible, lastActivityAt, focusedAgentId }: Heartbeat): void {
    const now = Date.now();
    for (const [other, { at }] of this.#shown) if (now - at > longestSilence) this.#shown.delete(other);
    if (appVisible && focusedAgentId) this.#shown.set(client, { agentId: focusedAgentId, at: now, isGone: false });
    else this.#shown.delete(client);
    const before = this.#clients.get(client);
    // The client's clock may be wrong, so only the change counts.
    const activeAt = before?.lastActivityAt === lastActivityAt ? before.activeAt : now;
    this.#clients.set(client, { appVisible, lastActivityAt, activeAt });
    if (this.isAt(client)) this.signs.call(client);
  }

  /** Whether a visible app shows the agent, whatever its person does. */
  isShown(agentId: string): boolean {
    return this.#findShowing(agentId).length > 0;
  }

  /** The client's line has ended. */
  leave(client: object): void {
    const shown = this.#shown.get(client);
    if (shown) shown.isGone = true;
  }

  /** Whether somebody sits at a visible app that shows the agent, and hears of it there. */
  isRead(agentId: string): boolean {
    return this.#findShowing(agentId).some(([client, { isGone }]) => !isGone && this.isAt(client));
  }

  #findShowing(agentId: string) {
    const since = Date.now() - longestSilence;
    return [...this.#shown].filter(([, shown]) => shown.agentId === agentId && shown.at >= since);
  }

  /** Also at one that has said nothing yet. `rest` is for how long somebody may do nothing, and still be there. */
  isAt(client: object, rest = longestRest): boolean {
    const known = this.#clients.get(client);
    return !known || (known.appVisible && Date.now() - known.activeAt < rest);
  }
}

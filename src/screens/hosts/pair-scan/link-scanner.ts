import { Listeners } from "@/base/listeners";
import { toErrorMessage } from "@/base/error-message";
import { isConnectionLink } from "@/host-runtime/addresses/is-connection-link";
import type { ConnectionLinkImportResult } from "@/host-runtime/store/host-additions";

export interface LinkScan {
  isPairing: boolean;
  error: string | null;
  /** Waits for the host's password. */
  pendingLink: string | null;
}

interface Deps {
  importLink: (link: string) => Promise<ConnectionLinkImportResult>;
  onConnected: (serverId: string) => void;
}

/** The link in what a camera has read, if there is one. */
export function extractOfferUrlFromScan(data: unknown): string | null {
  const text = typeof data === "string" ? data.trim() : "";
  return isConnectionLink(text) ? text : null;
}

/** A code that was not reported for so long has been out of the camera's view. */
const OUT_OF_VIEW_MS = 1500;

/**
 * Pairs with the host whose code the camera sees. A camera reports the same code many times a second: one import runs at
 * a time, and what the person has answered is not asked again before the camera has looked elsewhere.
 */
export class LinkScanner {
  readonly #changes = new Listeners();
  readonly #deps: Deps;
  #scan: LinkScan = { isPairing: false, error: null, pendingLink: null };
  /** Done with, for as long as the camera goes on seeing it. */
  #done = { link: "", seenAt: 0 };

  constructor(deps: Deps) {
    this.#deps = deps;
  }

  readonly getScan = (): LinkScan => this.#scan;
  readonly subscribe = (listener: () => void): (() => void) => this.#changes.add(listener);

  /** The password's form was put away: codes count again. */
  readonly resume = (): void => {
    this.#end(this.#scan.pendingLink ?? "");
    this.#set({ pendingLink: null });
  };

  readonly report = async (data: unknown): Promise<void> => {
    const link = extractOfferUrlFromScan(data);
    const { isPairing, pendingLink } = this.#scan;
    if (!link || isPairing || pendingLink !== null || this.#isStillInView(link)) return;
    this.#set({ isPairing: true, error: null });
    try {
      const result = await this.#deps.importLink(link);
      this.#end(link);
      if (result.status === "connected") this.#deps.onConnected(result.serverId);
      else if (result.status === "password_required") this.#set({ pendingLink: link });
    } catch (error) {
      this.#set({ error: toErrorMessage(error) });
    } finally {
      this.#set({ isPairing: false });
    }
  };

  #end(link: string): void {
    this.#done = { link, seenAt: Date.now() };
  }

  #isStillInView(link: string): boolean {
    const { link: done, seenAt } = this.#done;
    if (link !== done) return false;
    this.#end(link);
    return Date.now() - seenAt < OUT_OF_VIEW_MS;
  }

  #set(change: Partial<LinkScan>): void {
    this.#scan = { ...this.#scan, ...change };
    this.#changes.call();
  }
}

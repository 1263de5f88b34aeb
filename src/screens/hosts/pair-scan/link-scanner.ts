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

/**
 * Pairs with the host whose code the camera sees. A camera reports the same code many times a second: one import runs at
 * a time, and what the person has declined is not asked again until another code was seen.
 */
export class LinkScanner {
  readonly #changes = new Listeners();
  readonly #deps: Deps;
  #scan: LinkScan = { isPairing: false, error: null, pendingLink: null };
  #declinedLink: string | null = null;

  constructor(deps: Deps) {
    this.#deps = deps;
  }

  readonly getScan = (): LinkScan => this.#scan;
  readonly subscribe = (listener: () => void): (() => void) => this.#changes.add(listener);

  /** The password's form was put away: codes count again. */
  readonly resume = (): void => this.#set({ pendingLink: null });

  readonly report = async (data: unknown): Promise<void> => {
    const link = extractOfferUrlFromScan(data);
    const { isPairing, pendingLink } = this.#scan;
    if (!link || isPairing || pendingLink !== null || link === this.#declinedLink) return;
    this.#declinedLink = null;
    this.#set({ isPairing: true, error: null });
    try {
      const result = await this.#deps.importLink(link);
      if (result.status === "connected") this.#deps.onConnected(result.serverId);
      else if (result.status === "declined") this.#declinedLink = link;
      else this.#set({ pendingLink: link });
    } catch (error) {
      this.#set({ error: toErrorMessage(error) });
    } finally {
      this.#set({ isPairing: false });
    }
  };

  #set(change: Partial<LinkScan>): void {
    this.#scan = { ...this.#scan, ...change };
    this.#changes.call();
  }
}

import { parseOfferConnectionUrl } from "@/host-runtime/addresses/pairing-link";

const DIRECT_FORM = "direct-form";

/** The daemon that a link names. */
export function pairingTarget(text: string): string | null {
  try {
    const { serverId, daemonPublicKeyB64 } = parseOfferConnectionUrl(text).offer;
    return `${serverId}:${daemonPublicKeyB64}`;
  } catch {
    return null; // Half a link, or none.
  }
}

/**
 * Remembers at which daemon a form is aimed, so that a password typed for one is never sent to another. A relay is no
 * part of the target, but the daemon's key is.
 */
export class PairingTargetTracker {
  #currentTarget: string | null;

  constructor(initialUrl = "", isDirectForm = false) {
    this.#currentTarget = pairingTarget(initialUrl) ?? (isDirectForm ? DIRECT_FORM : null);
  }

  /** True when the text names another daemon than before. */
  changeUrl(text: string): boolean {
    const target = pairingTarget(text);
    if (target === null) return false;
    const isOther = this.#currentTarget !== null && this.#currentTarget !== target;
    this.#currentTarget = target;
    return isOther;
  }
}

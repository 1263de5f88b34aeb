import { buildConnectionOfferUrl } from "../../src/protocol/connection-offer.ts";
import type { Identity } from "../identity.ts";
import type { Sessions } from "../sessions/sessions.ts";
import type { DaemonConfig } from "../world/daemon-config.ts";
import { RelayLink } from "./relay-link.ts";

/** Lets clients in through a relay for as long as the configuration has it so. */
export class RelaySwitch {
  readonly endpoint: string | undefined;
  readonly #config: DaemonConfig;
  #link: RelayLink | undefined;
  #page = "";
  #stop = () => {};

  constructor(endpoint: string | undefined, config: DaemonConfig) {
    this.endpoint = endpoint;
    this.#config = config;
  }

  get pairingUrl(): string | undefined {
    return this.#link && buildConnectionOfferUrl(this.#page, this.#link.offer);
  }

  /** The page is where a browser takes the link. */
  start(page: string, identity: Identity, sessions: Sessions): void {
    const { endpoint } = this;
    if (!endpoint) return;
    this.#page = page;
    const follow = () => {
      const isOn = this.#config.value.relay?.enabled === true;
      if (isOn) this.#link ??= new RelayLink(endpoint, identity, sessions);
      else this.#close();
    };
    this.#stop = this.#config.changes.add(follow);
    follow();
  }

  end(): void {
    this.#stop();
    this.#close();
  }

  #close(): void {
    this.#link?.close();
    this.#link = undefined;
  }
}

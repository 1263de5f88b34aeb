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
  #stop = () => {};

  constructor(endpoint: string | undefined, config: DaemonConfig) {
    this.endpoint = endpoint;
    this.#config = config;
  }

  /** Leads to the app's page at the relay, which whoever comes in this way can reach. */
  get pairingUrl(): string | undefined {
    return this.#link && buildConnectionOfferUrl(`http://${this.endpoint}/`, this.#link.offer);
  }

  start(identity: Identity, sessions: Sessions): void {
    const { endpoint } = this;
    if (!endpoint) return;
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

import type { DaemonClient } from "@/client/daemon-client";
import { Listeners } from "@/base/listeners";

export interface HostWithClient {
  serverId: string;
  client: DaemonClient;
}

/** Goes on for as long as the host has this client, through all its reconnections. Gives back what ends it. */
export type HostWork = (host: HostWithClient) => () => void;

/** What features do with every host. They register it themselves, so that nothing down here has to know them. */
export class HostWorks {
  readonly #works = new Set<HostWork>();
  readonly #changed = new Listeners();

  /** Begins with the hosts that have a client already, too. Gives back what ends it everywhere. */
  register(work: HostWork): () => void {
    this.#works.add(work);
    this.#changed.call();
    return () => {
      this.#works.delete(work);
      this.#changed.call();
    };
  }

  /** Does all of it with one host. Gives back what ends it. */
  follow(host: HostWithClient): () => void {
    const running = new Map<HostWork, () => void>();
    const update = () => {
      for (const [work, end] of running) {
        if (this.#works.has(work)) continue;
        running.delete(work);
        end();
      }
      for (const work of this.#works) if (!running.has(work)) running.set(work, work(host));
    };
    const stop = this.#changed.add(update);
    update();
    return () => {
      stop();
      for (const end of running.values()) end();
    };
  }
}

/** The instance that the app uses. */
export const hostWorks = new HostWorks();

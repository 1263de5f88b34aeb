import type { PayloadOf } from "../../src/client/message-types.ts";
import type { DaemonLog } from "../daemon-log.ts";
import type { Faults } from "../faults.ts";
import type { Identity } from "../identity.ts";
import type { World } from "../world/world.ts";

export type UpdatePhase = PayloadOf<"daemon.update.progress">["phase"];

/** What there is to know of a daemon. */
export interface DaemonFacts {
  identity: Identity;
  world: World;
  /** Without one, whoever reaches the daemon may come in. A change counts from the next hello. */
  password?: string | undefined;
  /**
   * The origins of pages from elsewhere that are let in like the daemon's own page. All others are refused where the
   * daemon has no password.
   */
  origins?: readonly string[] | undefined;
  faults: Faults;
  log: DaemonLog;
  /** Where it listens: host and port. */
  listen: string;
  /** The desktop shell has started the daemon, and looks after it. */
  desktopManaged?: boolean | undefined;
  relay: {
    /** Host and port. Without them there is no relay to go through. */
    endpoint: string | undefined;
    /** With it, an app reaches the daemon through the relay. Nothing while that is off. */
    pairingUrl: string | undefined;
  };
  /** Gives the newer version that is ready to take over, once this one ends for it. Without this there is none to be had. */
  update?: ((tell: (phase: UpdatePhase) => void) => Promise<string>) | undefined;
  /** Resolves when another process could take this one's place by now, and fails with the reason why none could. */
  prepareRestart?: (() => Promise<unknown>) | undefined;
  /** Ends the daemon's process. After a restart and an update another takes its place. */
  end?: ((how: "restart" | "update" | "shutdown") => void) | undefined;
}

import { hostname } from "node:os";
import type { ServerFeature, ServerInfoStatusPayload } from "../../src/protocol/server-info.ts";
import type { Faults } from "../faults.ts";
import type { Identity } from "../identity.ts";
import type { World } from "../world/world.ts";
import type { MessageFamily } from "./message-family.ts";

/** What all sessions of a daemon share. */
export interface SessionHost {
  identity: Identity;
  world: World;
  messages: Required<MessageFamily>;
  /** Without one, whoever reaches the daemon may come in. A change counts from the next hello. */
  password?: string | undefined;
  faults: Faults;
  /** Where it can be reached on this machine. */
  listen: string;
  /** With it, an app reaches the daemon through the relay. */
  pairingUrl?: string | undefined;
  /** Ends the daemon's process. */
  end?: ((how: "restart" | "shutdown") => void) | undefined;
}

/** The features that the daemon admits to. */
export function listFeatures({ messages, faults }: SessionHost): ServerFeature[] {
  const missing = faults.withoutFeatures ?? [];
  return missing === true ? [] : messages.features.filter((feature) => !missing.includes(feature));
}

export function describeServer(host: SessionHost): ServerInfoStatusPayload {
  return {
    status: "server_info",
    protocolVersion: 1,
    serverId: host.identity.serverId,
    hostname: hostname(),
    version: host.identity.version,
    features: Object.fromEntries(listFeatures(host).map((feature) => [feature, true])),
  };
}

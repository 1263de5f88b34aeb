import { hostname } from "node:os";
import type { ServerFeature, ServerInfoStatusPayload } from "../../src/protocol/server-info.ts";
import type { DaemonFacts } from "./daemon-facts.ts";
import type { MessageFamily } from "./message-family.ts";

/** What all sessions of a daemon share. */
export interface SessionHost extends DaemonFacts {
  messages: Required<MessageFamily>;
}

/** The features that the daemon admits to. */
export function listFeatures({ messages, faults, update }: SessionHost): ServerFeature[] {
  const missing = faults.withoutFeatures ?? [];
  if (missing === true) return [];
  const known = update ? [...messages.features, "daemonSelfUpdate" as const] : messages.features;
  return known.filter((feature) => !missing.includes(feature));
}

export function describeServer(host: SessionHost): ServerInfoStatusPayload {
  return {
    status: "server_info",
    protocolVersion: 1,
    serverId: host.identity.serverId,
    hostname: hostname(),
    version: host.identity.version,
    ...(host.desktopManaged && { desktopManaged: true }),
    // Old daemons know nothing of this either.
    ...(host.faults.withoutFeatures !== true && { capabilities: { voice: host.world.speech.describe() } }),
    features: Object.fromEntries(listFeatures(host).map((feature) => [feature, true])),
  };
}

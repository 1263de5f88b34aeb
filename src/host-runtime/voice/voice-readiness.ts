import type { ServerCapabilities, ServerCapabilityState } from "@/protocol/server-info";

interface Query {
  serverInfo: { capabilities?: ServerCapabilities | undefined } | null | undefined;
  mode: "dictation" | "voice";
}

/** What the host says of it. Hosts that are older say nothing. */
export function getVoiceReadinessState({ serverInfo, mode }: Query): ServerCapabilityState | null {
  return serverInfo?.capabilities?.voice?.[mode] ?? null;
}

/**
 * Why voice mode or dictation cannot be used now, in the host's words. A host may also give a reason for something that
 * it has enabled.
 */
export function resolveVoiceUnavailableMessage(query: Query): string | null {
  return getVoiceReadinessState(query)?.reason.trim() || null;
}

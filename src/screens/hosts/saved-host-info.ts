import type { HostProfile } from "@/host-runtime/hosts/host-profile";
import type { ProbedConnectionResult } from "@/host-runtime/store/host-additions";

/** What a form tells of the host that it has saved. */
export interface SavedHostInfo extends ProbedConnectionResult {
  /** False when an old host has got one more connection. */
  isNewHost: boolean;
}

export function toSavedHostInfo(
  result: ProbedConnectionResult,
  hostsBefore: readonly Pick<HostProfile, "serverId">[],
): SavedHostInfo {
  return { ...result, isNewHost: hostsBefore.every(({ serverId }) => serverId !== result.serverId) };
}

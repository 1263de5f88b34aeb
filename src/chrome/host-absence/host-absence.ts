import type { DaemonAuthFailureReason } from "@/client/errors";
import type { HostRuntimeSnapshot, OtherDaemon } from "@/host-runtime/connection/host-runtime-snapshot";

/** Why a host is not there. */
export type HostAbsence =
  | { kind: "connecting" | "offline" | "incompatible" }
  | { kind: "refusing"; reason: DaemonAuthFailureReason }
  | { kind: "replaced"; by: OtherDaemon };

/** Null while the host is there, and for one that is not saved. */
export function resolveHostAbsence(snapshot: HostRuntimeSnapshot | null): HostAbsence | null {
  if (!snapshot || snapshot.connectionStatus === "online") return null;
  const { authFailureReason, otherDaemon, connectionStatus, isIncompatible } = snapshot;
  if (authFailureReason) return { kind: "refusing", reason: authFailureReason };
  if (otherDaemon) return { kind: "replaced", by: otherDaemon };
  if (connectionStatus === "connecting") return { kind: "connecting" };
  return { kind: isIncompatible ? "incompatible" : "offline" };
}

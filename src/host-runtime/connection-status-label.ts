/*
 * Turns a connection status into its text and its colour tone, by two tables that are keyed by the
 * status.
 */
import type { HostConnectionStatus } from "./connection/host-runtime-snapshot";

export type ShownConnectionStatus = HostConnectionStatus | "idle";

const labels: Record<ShownConnectionStatus, string> = {
  online: "Online",
  connecting: "Connecting",
  offline: "Offline",
  error: "Error",
  idle: "Idle",
};

export function formatConnectionStatus(status: ShownConnectionStatus): string {
  return labels[status];
}

/**
 * A status that has no tone here makes `getConnectionStatusTone` fail to compile.
 */
const tones = { online: "success", connecting: "warning", offline: "warning", error: "error", idle: "muted" } as const;

export function getConnectionStatusTone(status: ShownConnectionStatus): (typeof tones)[ShownConnectionStatus] {
  return tones[status];
}

export type DaemonConnectionState =
  | { status: "idle" }
  /** `attempt` counts the retries since the last connection. */
  | { status: "connecting"; attempt: number }
  | { status: "connected" }
  | { status: "disconnected"; reason?: string }
  | { status: "disposed" };

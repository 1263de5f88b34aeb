/*
 * Works out the next connection state of a host from the current one and an event, without
 * changing either. A connection becomes active only by `select_connection`; from then on the
 * reports of its client, which go through `followClient`, move it between connecting, online,
 * offline and error. `activeOf` carries the active connection over to the next state, while
 * `no_connections` and `stopped` drop it.
 */
import type { DaemonConnectionState } from "@/client/connection/connection-state";
import type { HostConnection } from "../hosts/host-connection";

/** The connection in use, in words. */
export interface ActiveConnection {
  type: HostConnection["type"];
  /** Host and port, path or SSH host. */
  endpoint: string;
  display: string;
}

/**
 * Id and description are set together or null together, so a check of the id is enough to narrow
 * both.
 */
type Active = { activeConnectionId: string; activeConnection: ActiveConnection };
type MaybeActive = Active | { activeConnectionId: null; activeConnection: null };
const noConnection = { activeConnectionId: null, activeConnection: null };

export type HostConnectionMachineState =
  | { tag: "booting" }
  | ({ tag: "connecting" } & Active)
  /** The time of the client's last report that it is connected. */
  | ({ tag: "online"; lastOnlineAt: string } & Active)
  | ({ tag: "offline" } & MaybeActive)
  | ({ tag: "error"; message: string } & MaybeActive);

export type HostConnectionEvent =
  | { type: "select_connection"; connectionId: string; connection: ActiveConnection }
  | { type: "connect_failed"; message: string }
  /** What was refused is tried again. */
  | { type: "new_password" }
  /** All ways to the host have been tried, and none has answered. */
  | { type: "no_answer" }
  | { type: "no_connections" }
  | { type: "stopped" }
  | { type: "client_state"; state: DaemonConnectionState; lastError: string | null };

export function toActiveConnection(connection: HostConnection): ActiveConnection {
  const { type } = connection;
  switch (type) {
    case "directTcp":
      return { type, endpoint: connection.endpoint, display: connection.endpoint };
    case "directSocket":
      return { type, endpoint: connection.path, display: "socket" };
    case "directPipe":
      return { type, endpoint: connection.path, display: "pipe" };
    case "remoteSsh":
      return { type, endpoint: connection.host, display: connection.host };
    case "relay":
      return { type, endpoint: connection.relayEndpoint, display: "relay" };
  }
}

export function nextConnectionMachineState({
  state,
  event,
}: {
  state: HostConnectionMachineState;
  event: HostConnectionEvent;
}): HostConnectionMachineState {
  switch (event.type) {
    case "select_connection":
      return { tag: "connecting", activeConnectionId: event.connectionId, activeConnection: event.connection };
    case "connect_failed":
      return { tag: "error", ...activeOf(state), message: event.message };
    case "new_password":
      // Only a failure is cleared. With a connection it goes back to connecting; without one there
      // is nothing to connect, so the state starts over at booting.
      if (state.tag !== "error") return state;
      return state.activeConnectionId === null ? { tag: "booting" } : { ...state, tag: "connecting" };
    case "no_answer":
      // A reason that is known says more.
      return state.tag === "error" ? state : { tag: "offline", ...activeOf(state) };
    case "no_connections":
    case "stopped":
      return { tag: "offline", ...noConnection };
    case "client_state":
      // A report that comes before a connection was selected belongs to none.
      return state.tag === "booting" ? state : followClient(state, event);
  }
}

function activeOf(state: HostConnectionMachineState): MaybeActive {
  if (state.tag === "booting" || state.activeConnectionId === null) return noConnection;
  // Picks the two fields by name, so that `message` or `lastOnlineAt` of the old state does not
  // leak into the next one.
  return { activeConnectionId: state.activeConnectionId, activeConnection: state.activeConnection };
}

function followClient(
  before: HostConnectionMachineState,
  { state, lastError }: Extract<HostConnectionEvent, { type: "client_state" }>,
): HostConnectionMachineState {
  const active = activeOf(before);
  // After `stopped` or `no_connections`, a late report of a client cannot bring the host back
  // online.
  if (active.activeConnectionId === null) return { tag: "offline", ...active };
  switch (state.status) {
    case "connected":
      return { tag: "online", ...active, lastOnlineAt: new Date().toISOString() };
    case "connecting":
      // A host that is away stays away until it answers: its state must not change with every attempt.
      if (state.attempt > 0 && (before.tag === "error" || before.tag === "offline")) return before;
      return { tag: "connecting", ...active };
    case "idle":
      return { tag: "connecting", ...active };
    case "disposed":
      return { tag: "offline", ...active };
    case "disconnected": {
      // The client's own closing, `client_closed`, is no failure: it ends offline, as a loss
      // without any message does. No reason and a `lastError` of "Connection refused" give an
      // error with that text.
      const message = state.reason ?? lastError;
      return message && message !== "client_closed"
        ? { tag: "error", ...active, message }
        : { tag: "offline", ...active };
    }
  }
}

type Unsubscribe = () => void;

/** One line to a daemon, already on its way when it is made. Tells nothing more to a callback once it is unsubscribed. */
export interface DaemonTransport {
  /** Throws when the frame cannot be sent. */
  send(frame: string | Uint8Array): void;
  close(code?: number, reason?: string): void;
  /** The line can be used. */
  onOpen(callback: () => void): Unsubscribe;
  /** The event may carry a `reason`. */
  onClose(callback: (event?: unknown) => void): Unsubscribe;
  onError(callback: (event?: unknown) => void): Unsubscribe;
  /** A text, bytes, a blob, or a record that holds one of them as `data`. */
  onMessage(callback: (data: unknown) => void): Unsubscribe;
}

export interface DaemonTransportOptions {
  url: string;
  headers: { Authorization?: string };
  protocols?: string[];
}

export type DaemonTransportFactory = (options: DaemonTransportOptions) => DaemonTransport;

function textField(event: unknown, field: "reason" | "message"): string {
  const value: unknown = typeof event === "object" && event !== null && field in event && Reflect.get(event, field);
  return typeof value === "string" ? value.trim() : "";
}

/** Why a line closed, in the other end's words; empty when it gave none. */
export function describeTransportClose(event: unknown): string {
  return textField(event, "reason");
}

export const UNKNOWN_TRANSPORT_ERROR = "Transport error";

export function describeTransportError(event: unknown): string {
  return (typeof event === "string" ? event.trim() : textField(event, "message")) || UNKNOWN_TRANSPORT_ERROR;
}

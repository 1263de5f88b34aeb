import { toErrorMessage } from "../base/error-message.ts";

export type DaemonAuthFailureReason = "password_required" | "incorrect_password";

/** The daemon refused this client's credentials. */
export class DaemonAuthenticationError extends Error {
  override readonly name = "DaemonAuthenticationError";
  readonly reason: DaemonAuthFailureReason;

  constructor(reason: DaemonAuthFailureReason) {
    super(reason === "password_required" ? "Password required" : "Incorrect password");
    this.reason = reason;
  }
}

export function getDaemonAuthFailureReason(error: unknown): DaemonAuthFailureReason | null {
  return error instanceof DaemonAuthenticationError ? error.reason : null;
}

/** There is no line to the daemon, it went before the answer came, or the answer took too long. */
export class DaemonConnectionError extends Error {
  override readonly name = "DaemonConnectionError";
  readonly code: "DAEMON_CONNECTION_LOST" | "DAEMON_REQUEST_TIMEOUT";

  constructor(message: string, code: DaemonConnectionError["code"] = "DAEMON_CONNECTION_LOST") {
    super(message);
    this.code = code;
  }

  /**
   * For people to read. The error's own message describes the connection, for logs. The daemon may have done what it was
   * asked for, or be yet to do it, so nobody is told that it has failed.
   */
  get forPeople(): string {
    return this.code === "DAEMON_REQUEST_TIMEOUT"
      ? "The host did not answer in time. Check before you try again."
      : "The connection to the host was lost before it answered. Check before you try again.";
  }
}

/** There was no line to send the request on, so it is certain that the daemon does not know of it. */
export class RequestNotSentError extends DaemonConnectionError {
  override get forPeople(): string {
    return "The host is not connected. Try again once it is back.";
  }
}

/** There is no client to ask the host with. Its message is for people; the place that shows it adds the host's name. */
export class HostAwayError extends RequestNotSentError {
  readonly serverId: string;

  constructor(serverId: string, message: string, options?: ErrorOptions) {
    super(message);
    this.serverId = serverId;
    if (options) this.cause = options.cause;
  }

  override get forPeople(): string {
    return this.message;
  }
}

/** The daemon answered a request with an error. */
export class DaemonRpcError extends Error {
  override readonly name = "DaemonRpcError";
  /** What the daemon said, without what the message adds for logs. */
  readonly forPeople: string;
  readonly requestId: string;
  readonly requestType: string | undefined;
  readonly code: string | undefined;

  constructor(reply: { requestId: string; error: string; requestType?: string; code?: string }) {
    const type = reply.requestType ? ` requestType=${reply.requestType}` : "";
    const code = reply.code ? ` code=${reply.code}` : "";
    super(`${reply.error}${type}${code}`);
    this.forPeople = reply.error;
    this.requestId = reply.requestId;
    this.requestType = reply.requestType;
    this.code = reply.code;
  }
}

/** The daemon answered a request in a form that this client cannot read. */
export class DaemonProtocolError extends Error {
  override readonly name = "DaemonProtocolError";
  readonly code = "invalid_response";
  readonly forPeople = "The host's answer can't be read. Update the app and the host.";
  readonly requestId: string;
  readonly responseType: string | undefined;

  constructor({ requestId, responseType }: { requestId: string; responseType?: string }) {
    super(`Response validation failed for ${responseType ?? "unknown response"}`);
    this.requestId = requestId;
    this.responseType = responseType;
  }
}

/** What has failed, and why. Nothing is called failed that the daemon may have done, or be yet to do. */
export function describeFailure(failed: string, error: unknown): string {
  const isInDoubt = error instanceof DaemonConnectionError && !(error instanceof RequestNotSentError);
  return isInDoubt ? error.forPeople : `${failed}: ${toErrorMessage(error)}`;
}

/** What was thrown, as an error. */
export function asError(thrown: unknown): Error {
  return thrown instanceof Error ? thrown : new Error(String(thrown));
}

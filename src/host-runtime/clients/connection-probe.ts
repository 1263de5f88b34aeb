import { createDeferred } from "@/base/deferred";
import { toErrorMessage } from "@/base/error-message";
import type { DaemonClient } from "@/client/daemon-client";
import { DaemonAuthenticationError, getDaemonAuthFailureReason, type DaemonAuthFailureReason } from "@/client/errors";
import { closeQuietly } from "./close-client";

interface Failure {
  /** What went wrong, in the words of the failure itself. */
  reason: string | null;
  /** What the client had noticed of its line. */
  lastError: string | null;
  authFailureReason?: DaemonAuthFailureReason | null;
  isIncompatible?: boolean;
}

/** A daemon could not be reached, or would not have us. The message is for people. */
export class DaemonConnectionTestError extends Error {
  override readonly name = "DaemonConnectionTestError";
  readonly reason: string | null;
  readonly lastError: string | null;
  readonly authFailureReason: DaemonAuthFailureReason | null;
  /** The daemon speaks another protocol. */
  readonly isIncompatible: boolean;

  constructor(message: string, { reason, lastError, authFailureReason = null, isIncompatible = false }: Failure) {
    super(message);
    this.reason = reason;
    this.lastError = lastError;
    this.authFailureReason = authFailureReason;
    this.isIncompatible = isIncompatible;
  }
}

/** Tells a refused password from a daemon that could not be reached (null). */
export function getConnectionAuthFailureReason(error: unknown): DaemonAuthFailureReason | null {
  return error instanceof DaemonConnectionTestError ? error.authFailureReason : getDaemonAuthFailureReason(error);
}

export interface ProbedDaemon {
  /** Connected, and now the caller's to close. */
  client: DaemonClient;
  serverId: string;
  hostname: string | null;
}

/** Connects a new client and learns which daemon it has reached. Closes it and throws when it reaches none in time. */
export async function connectAndProbe(client: DaemonClient, timeoutMs: number): Promise<ProbedDaemon> {
  const timeout = createDeferred<never>();
  const timer = setTimeout(() => timeout.reject(new Error("Connection timed out")), timeoutMs);
  try {
    await Promise.race([client.connect(), timeout.promise]);
    const serverInfo = client.getLastServerInfoMessage();
    if (!serverInfo) throw new Error("Missing server info message");
    return { client, serverId: serverInfo.serverId, hostname: serverInfo.hostname ?? null };
  } catch (error) {
    const failure = describeFailure(error, client);
    void closeQuietly(client);
    throw failure;
  } finally {
    clearTimeout(timer);
  }
}

function describeFailure(error: unknown, client: DaemonClient): DaemonConnectionTestError {
  const reason = toErrorMessage(error).trim() || null;
  const lastError = client.lastError?.trim() || null;
  const authFailureReason = getDaemonAuthFailureReason(error) ?? client.authFailureReason;
  const message = authFailureReason
    ? new DaemonAuthenticationError(authFailureReason).message
    : pickBestReason(reason, lastError);
  const { isIncompatible } = client;
  return new DaemonConnectionTestError(message, { reason, lastError, authFailureReason, isIncompatible });
}

/** Some texts only say that it failed. */
function pickBestReason(reason: string | null, lastError: string | null): string {
  const saysMore = lastError && !/^(transport (error|closed)|unable to connect)$/i.test(lastError);
  if (saysMore && /^transport (error|closed)$/i.test(reason ?? "")) return lastError;
  return reason ?? lastError ?? "Unable to connect";
}

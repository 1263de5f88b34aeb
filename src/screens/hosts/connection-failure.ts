/*
 * Turns a failed connection attempt into a title, a readable cause and the technical text behind
 * it. The technical text is gathered first, because the cause is found by searching it for known
 * phrases. Formatting is a separate step, which joins the parts and leaves out what would appear
 * twice.
 */
import { DaemonConnectionTestError, getConnectionAuthFailureReason } from "@/host-runtime/clients/connection-probe";
import type { DirectConnectionLabels } from "./direct-connection-labels";

export interface ConnectionFailureCopy {
  title: string;
  detail?: string | undefined;
  /** As the machine says it. */
  raw?: string | undefined;
}

/**
 * Blank text becomes undefined, so that callers can treat it like a missing one.
 */
export function normalizeTransportMessage(text: string | null | undefined): string | undefined {
  return text?.trim() || undefined;
}

/** What the line has said, once each. Some texts only say that it failed. */
export function formatTechnicalTransportDetails(
  texts: readonly (string | null | undefined)[],
  labels: Pick<DirectConnectionLabels, "noAdditionalDetails">,
): string | undefined {
  // Trims before comparing and keeps the order, so the same message in both places appears once.
  const said = [...new Set(texts.flatMap((text) => normalizeTransportMessage(text) ?? []))];
  const [first] = said;
  if (first === undefined) return undefined;
  // One text that says more is enough to show them all: "Transport error" with "ECONNREFUSED"
  // gives "Transport error — ECONNREFUSED".
  const isSilent = said.every((text) => /^transport (error|closed)$/i.test(text));
  return isSilent ? labels.noAdditionalDetails(first) : said.join(" — ");
}

/**
 * Matched against lower-case text, and the first hit wins. "tls handshake timed out" is therefore
 * a timeout and not a TLS error.
 */
const causes = [
  { says: /timed out/, label: "timedOut" },
  { says: /econnrefused|connection refused|err_connection_refused/, label: "refused" },
  { says: /enotfound|not found/, label: "hostNotFound" },
  { says: /ehostunreach|host is unreachable/, label: "hostUnreachable" },
  { says: /certificate|tls|ssl/, label: "tlsError" },
  { says: /incompatible protocol/, label: "incompatible" },
] as const;

function describeTechnically(error: unknown, labels: DirectConnectionLabels): string | undefined {
  if (!(error instanceof Error)) return undefined;
  const details =
    error instanceof DaemonConnectionTestError
      ? formatTechnicalTransportDetails([error.reason, error.lastError], labels)
      : undefined;
  return details ?? normalizeTransportMessage(error.message);
}

export function buildConnectionFailureCopy({
  endpoint,
  error,
  labels,
}: {
  endpoint: string;
  error: unknown;
  labels: DirectConnectionLabels;
}): ConnectionFailureCopy {
  const raw = describeTechnically(error, labels);
  const title = labels.failedToConnect(endpoint);
  // A refused login keeps its own message, since none of the causes below describes it.
  if (getConnectionAuthFailureReason(error))
    return { title, detail: error instanceof Error ? error.message : raw, raw };
  const said = (raw ?? "").toLowerCase();
  return { title, detail: labels[causes.find(({ says }) => says.test(said))?.label ?? "unableToConnect"], raw };
}

/** One line each. */
export function formatConnectionFailure(
  { title, detail, raw }: ConnectionFailureCopy,
  labels: Pick<DirectConnectionLabels, "details">,
): string {
  // The raw text needs a detail above it that differs from it, or it is left out.
  const lines = [title, detail, raw && detail && raw !== detail ? labels.details(raw) : undefined];
  return lines.filter(Boolean).join("\n");
}

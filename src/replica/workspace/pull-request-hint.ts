import { normalizeForge, type ForgeId } from "@/protocol/forge";

interface PullRequestStatus {
  url?: string | undefined;
  state?: string | undefined;
  isMerged?: boolean | undefined;
  forge?: string | undefined;
  checks?: unknown;
  checksStatus?: string | undefined;
  reviewDecision?: string | null | undefined;
}

/** A pull request as a number beside a workspace. */
export type PrHint<Status extends PullRequestStatus = PullRequestStatus> = Pick<
  Status,
  "checks" | "checksStatus" | "reviewDecision"
> & {
  url: string;
  number: number;
  state: "merged" | "open" | "closed";
  forge: ForgeId;
};

/** The address comes from the forge and becomes a link: nothing but a web page may pass. */
function parseWebAddress(text: string): URL | null {
  try {
    const url = new URL(text);
    return url.protocol === "https:" || url.protocol === "http:" ? url : null;
  } catch {
    return null;
  }
}

export function selectPrHintFromStatus<Status extends PullRequestStatus>(
  status: Status | null | undefined,
  forge?: string | null,
): PrHint<Status> | null {
  if (!status?.url) return null;
  const path = parseWebAddress(status.url)?.pathname ?? "";
  const number = /\/(?:pulls?|merge_requests)\/(\d+)(?:\/|$)/.exec(path)?.[1];
  if (!number) return null;
  const { url, state, isMerged, checks, checksStatus, reviewDecision } = status;
  return {
    url,
    number: Number(number),
    state: isMerged || state === "merged" ? "merged" : state === "open" ? "open" : "closed",
    forge: normalizeForge(forge ?? status.forge),
    checks,
    checksStatus,
    reviewDecision,
  };
}

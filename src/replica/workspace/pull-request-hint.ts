import { isHttpUrl } from "@/base/http-url";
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

export function selectPrHintFromStatus<Status extends PullRequestStatus>(
  status: Status | null | undefined,
  forge?: string | null,
): PrHint<Status> | null {
  // The address comes from the forge and becomes a link: nothing but a web page may pass.
  if (!status?.url || !isHttpUrl(status.url)) return null;
  const number = /\/(?:pulls?|merge_requests)\/(\d+)(?:\/|$)/.exec(new URL(status.url).pathname)?.[1];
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

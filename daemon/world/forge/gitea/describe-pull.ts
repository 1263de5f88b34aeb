import type { CheckoutPrStatus } from "../../../../src/protocol/checkout-records.ts";
import type { ForgeId } from "../../../../src/protocol/forge.ts";
import { readGiteaState } from "../../../../src/protocol/forge-statuses.ts";
import { isHttpUrl } from "../../../../src/base/http-url.ts";
import type { FoundRequest, RequestDetails } from "../forge-module.ts";
import type { CombinedStatus, Pull, Review, Status } from "./gitea-records.ts";

export const describeState = ({ merged, state }: Pull): FoundRequest["state"] =>
  merged ? "merged" : state === "open" ? "open" : "closed";

/** A branch that was deleted is no longer the head's ref. */
export const findBranch = ({ head: { ref, label } }: Pull): string => (ref.startsWith("refs/pull/") && label) || ref;

const isDraft = ({ draft, title }: Pull) => draft ?? /^\s*(\[WIP\]|WIP:)/i.test(title);

interface Known {
  found: FoundRequest;
  site: { forge: ForgeId; url: string };
  status: CombinedStatus | undefined;
  reviews: readonly Review[];
}

export function describePull(pull: Pull, { found, site, status, reviews }: Known): RequestDetails {
  const [repoOwner = "", repoName = ""] = found.project.split("/");
  const hasChecks = (status?.total_count ?? 0) > 0;
  const checks = hasChecks ? (status?.statuses ?? []).map((each) => describeCheck(each, site.url)) : [];
  const statuses = checks.map((check) => check.status);
  const checksStatus = statuses.includes("failure")
    ? "failure"
    : statuses.includes("pending")
      ? "pending"
      : statuses.includes("success")
        ? "success"
        : "none";
  const described: CheckoutPrStatus = {
    forge: site.forge,
    number: pull.number,
    url: pull.html_url,
    title: pull.title,
    state: found.state,
    isMerged: found.state === "merged",
    isDraft: isDraft(pull),
    baseRefName: pull.base.ref,
    headRefName: found.headRefName,
    projectPath: found.project,
    repoOwner,
    repoName,
    // False can also mean that it is a draft, or that Gitea is yet to find out.
    mergeable: pull.mergeable ? "MERGEABLE" : "UNKNOWN",
    checks,
    checksStatus,
    reviewDecision: decide(reviews),
    forgeSpecific: {
      forge: "gitea",
      mergeable: pull.mergeable ?? false,
      hasMerged: pull.merged ?? false,
      ciStatus: hasChecks ? (status?.state ?? null) : null,
      updatedAt: pull.updated_at ?? null,
    },
  };
  const isChanging = found.state === "open" && statuses.includes("pending");
  return { found, status: described, isChanging, isWaitingToMerge: false };
}

function describeCheck({ context, status, target_url }: Status, site: string): CheckoutPrStatus["checks"][number] {
  // The forge's own checks have an address without a site.
  const url = target_url && URL.canParse(target_url, site) ? new URL(target_url, site).href : "";
  return {
    name: context,
    status: readGiteaState(status),
    url: isHttpUrl(url) ? url : null,
    ...(status === "warning" && { traits: ["warning"] }),
  };
}

/** Gitea has no word for all reviews together. Of each person the last decision counts. */
function decide(reviews: readonly Review[]): string | null {
  const decisions = new Map<string, string>();
  for (const { state, user, dismissed } of reviews) {
    if (!user || !/^(APPROVED|REQUEST_CHANGES)$/.test(state)) continue;
    if (dismissed) decisions.delete(user.login);
    else decisions.set(user.login, state);
  }
  const states = [...decisions.values()];
  if (states.includes("REQUEST_CHANGES")) return "changes_requested";
  return states.length > 0 ? "approved" : null;
}

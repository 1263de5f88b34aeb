/*
 * Turns a flat list of checks into what the ring and the section show. Each check is classified
 * and gathered under its status in a fixed order, and texts, counts and the overall outcome are
 * derived from those groups. Nothing is kept between calls, and the given list is not changed.
 */
import { classifyCheck, type CheckPresentation } from "@/replica/checkout/check-presentation";
import type { PrPaneCheck } from "../pull-request";

/**
 * Coarser than `CheckPresentation`: several statuses lead to one outcome, and each outcome has one
 * headline.
 */
type ChecksOutcome = "actionRequired" | "failure" | "pending" | "success" | "none";

interface CheckPart {
  status: CheckPresentation;
  count: number;
  /** "2 failing". */
  text: string;
}

export interface CheckGroupRecord {
  status: CheckPresentation;
  /** "2 failing checks". */
  label: string;
  checks: PrPaneCheck[];
}

export interface ChecksSummary {
  outcome: ChecksOutcome;
  headline: string;
  parts: CheckPart[];
  countNoun: string;
  /** All parts in a sentence; empty without any. */
  detail: string;
  /**
   * The ring divides by this, so the counts of the parts should add up to it. They do as long as
   * `words` names each status; a missing one is no type error there, and its checks would be
   * counted here but not listed.
   */
  total: number;
  groups: CheckGroupRecord[];
}

/** In this order they are listed. */
const words: readonly (readonly [CheckPresentation, string])[] = [
  ["actionRequired", "needs action"],
  ["warning", "warning"],
  ["failure", "failing"],
  ["pending", "in progress"],
  ["manual", "manual"],
  ["success", "successful"],
  ["ignored", "skipped"],
];

const headlines: Record<ChecksOutcome, string> = {
  actionRequired: "Some checks need your attention",
  failure: "Some checks were not successful",
  pending: "Some checks haven't completed yet",
  success: "All checks have passed",
  none: "No checks",
};

const nounFor = (count: number) => (count === 1 ? "check" : "checks");

/**
 * Two failing checks and a successful one give the labels "2 failing checks" and "1 successful
 * check", and the detail "2 failing, 1 successful checks", where the noun follows the total of 3.
 */
export function summarizeChecks(checks: readonly PrPaneCheck[]): ChecksSummary {
  const groups = words.flatMap(([status, word]) => {
    const found = checks.filter((check) => classifyCheck(check) === status);
    const text = `${found.length} ${word}`;
    // The empty array makes `flatMap` drop a status without checks, so groups and parts are not
    // empty.
    return found.length > 0 ? [{ status, text, label: `${text} ${nounFor(found.length)}`, checks: found }] : [];
  });
  const outcome = selectOutcome(checks, new Set(groups.map(({ status }) => status)));
  const countNoun = nounFor(checks.length);
  const parts = groups.map(({ status, text, checks: { length: count } }) => ({ status, count, text }));
  return {
    outcome,
    headline: headlines[outcome],
    parts,
    countNoun,
    detail: parts.length > 0 ? `${parts.map(({ text }) => text).join(", ")} ${countNoun}` : "",
    total: checks.length,
    groups,
  };
}

/**
 * The first match wins, so one failing check outweighs any number still running. The last step
 * reads the raw status instead of `found`. Skipped checks alone count as success.
 */
function selectOutcome(checks: readonly PrPaneCheck[], found: ReadonlySet<CheckPresentation>): ChecksOutcome {
  if (checks.length === 0) return "none";
  if (found.has("actionRequired")) return "actionRequired";
  if (found.has("failure") || found.has("warning")) return "failure";
  // A check that has to be started by hand has not completed either.
  return checks.some(({ status }) => status === "pending") ? "pending" : "success";
}

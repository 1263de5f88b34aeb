/*
 * Reduces a pull request's checks to one state and a count of those completed. Single checks take
 * precedence; the overall status is used only when there are none.
 */
import type { ClassifiedCheck } from "./check-presentation";

type CheckStatus = "success" | "failure" | "pending" | "skipped" | "cancelled";

/** The checks of a pull request, seen as one. */
export interface CheckSummary {
  state: "passed" | "failed" | "running";
  completed: number;
  total: number;
}

/**
 * `satisfies` catches a misspelt status, but not one missing from this list.
 */
const statuses = new Set<string>(["success", "failure", "pending", "skipped", "cancelled"] satisfies CheckStatus[]);

/** An unknown status counts as pending. */
export function mapCheckStatus(status: string): CheckStatus {
  return statuses.has(status) ? (status as CheckStatus) : "pending";
}

function summarizeChecks(checks: readonly ClassifiedCheck[]): CheckSummary {
  const total = checks.length;
  const found = checks.map(({ status }) => mapCheckStatus(status));
  // One failed check decides, though others may still run.
  if (found.includes("failure")) return { state: "failed", completed: total, total };
  // Skipped and cancelled count as completed: success, skipped and pending make 2 of 3, still
  // running.
  const completed = found.filter((status) => status !== "pending").length;
  return { state: completed === total ? "passed" : "running", completed, total };
}

/**
 * An overall status carries no number of checks, so it is told as a single one.
 */
const byOverallStatus = new Map<string, CheckSummary>([
  ["success", { state: "passed", completed: 1, total: 1 }],
  ["failure", { state: "failed", completed: 1, total: 1 }],
  ["pending", { state: "running", completed: 0, total: 1 }],
]);

interface HintedChecks {
  checks?: readonly ClassifiedCheck[] | undefined;
  checksStatus?: string | undefined;
}

/** Null without any checks. */
export function selectCheckSummary(hint: HintedChecks | null): CheckSummary | null {
  if (hint?.checks?.length) return summarizeChecks(hint.checks);
  // A missing status, or one not in the map such as "none", gives null.
  return byOverallStatus.get(hint?.checksStatus ?? "") ?? null;
}

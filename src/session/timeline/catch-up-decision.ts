import type { TimelineFetchPlan } from "./timeline-fetch-plans.ts";

/** What is being done, or was done last, to bring an agent's timeline up to date. */
export interface CatchUpRun {
  status: "running" | "complete" | "error";
  /** In "error" the page that failed. */
  request: TimelineFetchPlan;
  /** Where one page is not enough to go on from what is held, the newest one takes its place. */
  jumpsToTail: boolean;
  /** A page has shown meanwhile that something is missing. */
  isToGoOn?: boolean;
  /** How long the last automatic retry waited. */
  retryDelayMs?: number | undefined;
  /** In "error" the next one. */
  retry?: ReturnType<typeof setTimeout> | undefined;
}

const FIRST_RETRY_MS = 1000;
const LONGEST_RETRY_MS = 30_000;

export function getNextRetryDelayMs(previous: number | undefined): number {
  return previous === undefined ? FIRST_RETRY_MS : Math.min(previous * 2, LONGEST_RETRY_MS);
}

/** Two resumes ask for the same only from the same place. */
export function isSameCatchUpRequest(one: TimelineFetchPlan | undefined, other: TimelineFetchPlan): boolean {
  if (one?.direction !== other.direction) return false;
  const isSamePlace = one.cursor?.epoch === other.cursor?.epoch && one.cursor?.seq === other.cursor?.seq;
  return one.direction !== "after" || isSamePlace;
}

/** "park": the newest page is on its way, and what is wanted comes after it. */
export function decideCatchUp(
  current: CatchUpRun | undefined,
  plan: TimelineFetchPlan,
  supersede: boolean,
): "keep" | "replace" | "park" {
  if (!current) return "replace";
  if (!supersede) return current.status === "error" ? "replace" : "keep";
  if (current.status !== "running") return "replace";
  if (isSameCatchUpRequest(current.request, plan)) return "keep";
  return current.request?.direction === "tail" ? "park" : "replace";
}

import type { TimelineFetchPlan } from "./timeline-fetch-plans.ts";

/** What is being done, or was done last, to bring an agent's timeline up to date. */
export interface CatchUpRun {
  status: "running" | "complete" | "error";
  /** What is being fetched. In "error": what could not be fetched. */
  request: TimelineFetchPlan;
  /** Where one page is not enough to go on from what is held, the newest one takes its place. */
  jumpsToTail: boolean;
  /** More was wanted meanwhile: once the page under way is there, the run goes on from what is held by then. */
  isToGoOn?: boolean;
  /** How long the last automatic retry waited. */
  retryDelayMs?: number | undefined;
  /** In "error": the next attempt. */
  retry?: ReturnType<typeof setTimeout> | undefined;
}

const FIRST_RETRY_MS = 1000;
const LONGEST_RETRY_MS = 30_000;

export function getNextRetryDelayMs(previous: number | undefined): number {
  return previous === undefined ? FIRST_RETRY_MS : Math.min(previous * 2, LONGEST_RETRY_MS);
}

/** Two resumes ask for the same only from the same place. */
function isSameCatchUpRequest(one: TimelineFetchPlan | undefined, other: TimelineFetchPlan): boolean {
  if (one?.direction !== other.direction) return false;
  const isSamePlace = one.cursor?.epoch === other.cursor?.epoch && one.cursor?.seq === other.cursor?.seq;
  return one.direction !== "after" || isSamePlace;
}

/** "go on": the newest page is on its way, and what is wanted comes after it. */
export function decideCatchUp(
  current: CatchUpRun | undefined,
  plan: TimelineFetchPlan,
  supersede: boolean,
): "keep" | "replace" | "go on" {
  if (!current) return "replace";
  if (!supersede) return current.status === "error" ? "replace" : "keep";
  if (current.status !== "running") return "replace";
  if (isSameCatchUpRequest(current.request, plan)) return "keep";
  return current.jumpsToTail || current.request.direction === "tail" ? "go on" : "replace";
}

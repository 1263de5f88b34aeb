/*
 * Times the grouping of 2000 made-up entries against 500, where work in step with their number
 * gives about 4.
 */
import { buildPrTimeline, type PrPaneActivity } from "@/git/pull-request/timeline";
import type { Row } from "./row.ts";
import { timeOf } from "./time-of.ts";

/** So many comments, every second one in a thread, half of those in a review. */
function timeToGroup(count: number): number {
  const said = { author: "Ana", avatarColor: "", body: "x", createdAt: 0, url: "" };
  const activity = Array.from({ length: count }, (_, n): PrPaneActivity => {
    const id = `${n}`;
    if (n % 20 === 0) return { ...said, id, kind: "review", reviewState: "commented" };
    // With 500 entries, number 25 belongs to review "20" and thread "25", while number 151 is in
    // thread "26" without a review. Each review named here exists, as every twentieth entry is
    // one.
    const reviewId = n % 4 === 1 ? { reviewId: `${n - (n % 20)}` } : {};
    return { ...said, id, kind: "comment", ...(n % 2 === 1 && { threadId: `${n % (count / 4)}`, ...reviewId }) };
  });
  return timeOf(() => buildPrTimeline(activity), 5);
}

export const rows: Row[] = [
  { name: "grouping 2000 comments of a pull request over 500", figure: timeToGroup(2000) / timeToGroup(500), bound: 6 },
];

/*
 * Follows a pull request from wire data to screen and chat: host-shaped objects pass the protocol
 * schemas, then readTimeline or mapPrPaneData, and the results feed folding, check summaries and
 * attachment texts. Small helpers supply the fields a case doesn't care about, so that each case
 * names just what it turns on. They use number 12 throughout, so a timeline and a status match
 * unless a case changes the number. Ages are tried with bare times.
 */
import { expect, test } from "vitest";
import { CheckoutPrStatusSchema } from "@/protocol/checkout-records";
import { CheckoutCheckDetailsSchema, PullRequestTimelineResponseSchema } from "@/protocol/pull-request-messages";
import { collapseActivity, expandActivity, getActivityState, getCollapsedEntryIds } from "./activity-state";
import { formatAge } from "./age";
import { summarizeChecks } from "./checks/summarize-checks";
import {
  buildPullRequestActivityContextAttachment,
  buildPullRequestCheckContextAttachment,
  buildPullRequestThreadContextAttachment,
} from "./context-attachments";
import { mapPrPaneData } from "./pull-request";
import { getPullRequestIdentity } from "./pull-request-identity";
import { readTimeline } from "./timeline";

/**
 * Being of GitLab, it makes the attachment texts say merge request and !12. Owner and repository
 * are left out, and the builders do without them.
 */
const request = { forge: "gitlab", number: 12, title: "Vouchers", url: "https://x.y/12" } as const;
/**
 * Parsing lets the schema fill what is left out, such as the checks whose length mapPrPaneData
 * reads. The facts come last, so a case can override a default, even with undefined.
 */
const readStatus = (facts: object) =>
  CheckoutPrStatusSchema.parse({
    number: 12,
    url: "https://x.y/12",
    title: "Vouchers",
    state: "open",
    isMerged: false,
    baseRefName: "main",
    headRefName: "vouchers",
    ...facts,
  });
/**
 * An item is a comment that says x unless it says otherwise.
 */
const readItems = (items: object[]) => {
  const payload = { prNumber: 12, items: items.map((item) => ({ kind: "comment", body: "x", ...item })) };
  const message = { type: "pull_request_timeline_response", payload };
  return readTimeline(PullRequestTimelineResponseSchema.parse(message).payload);
};
const at = (path: string, facts: object = {}) => ({ path, ...facts });

// Comment 3 joins thread a through its location, and 6 joins b without naming a review, since a
// thread's first comment alone decides where it goes. The review called gone isn't in the list, so
// thread c stands by itself. Comment 5 and review s say nothing and drop out, and the repeated 6
// counts once. The two nameless items are named by their places, 10 and 11, before anything is
// dropped.
test("threads stand where they began, or under the review that began them", () => {
  const { entries } = readItems([
    { id: "1", threadId: "a" },
    { id: "r", kind: "review", body: "", reviewState: "changes_requested" },
    { id: "2", threadId: "b", reviewId: "r", location: at("b.ts", { isResolved: true }) },
    { id: "3", location: at("a.ts", { threadId: "a" }) },
    { id: "4", threadId: "c", reviewId: "gone", threadIsResolved: true },
    { id: "5", body: " \n" },
    { id: "r" },
    { id: "s", kind: "review", body: " " },
    { id: "6", threadId: "b" },
    { id: "6", threadId: "b" },
    {},
    {},
  ]);
  // One string per entry: its id, then the comment ids of each thread in it, joined by plus signs.
  // Review r and comment r share an id on the wire, and only the prefix tells them apart here.
  const outline = entries.map((entry) => {
    const threads = entry.kind === "review" ? entry.threads : entry.kind === "thread" ? [entry] : [];
    return [entry.id, ...threads.map(({ comments }) => comments.map(({ id }) => id).join("+"))].join(" ");
  });
  expect(outline).toEqual(["thread:a 1+3", "review:r 2+6", "thread:c 4", "r", "comment-10", "comment-11"]);

  // Settled threads start folded with no state kept for them, b too, though it lies inside a
  // review.
  const fold = (state = getActivityState()) => [...getCollapsedEntryIds(state, { prNumber: 12, entries })];
  expect(fold()).toEqual(["thread:b", "thread:c"]);
  const opened = expandActivity(getActivityState(), { prNumber: 12, activityId: "thread:b" });
  // Collapsing the review twice must store its key once. Thread b, opened by hand, leaves the
  // folded set, while c keeps its default.
  const closed = collapseActivity(collapseActivity(opened, { prNumber: 12, activityId: "review:r" }), {
    prNumber: 12,
    activityId: "review:r",
  });
  expect(fold(closed)).toEqual(["review:r", "thread:c"]);
  expect(closed.collapsedKeys).toEqual(["12:review:r"]);
  // Keys begin with the pull request's number, so what was folded or opened in 12 leaves number 2
  // with the defaults.
  expect([...getCollapsedEntryIds(closed, { prNumber: 2, entries })]).toEqual(["thread:b", "thread:c"]);
});

// Merged wins over the rest, whichever field says it, and a draft counts as one only while open: a
// locked draft is closed.
test.each([
  [{ state: "merged", isDraft: true }, "merged"],
  [{ state: "closed", isMerged: true }, "merged"],
  [{ state: "locked", isDraft: true }, "closed"],
  [{ isDraft: true }, "draft"],
  [{}, "open"],
])("%j is shown as %s", (facts, state) => {
  expect(mapPrPaneData(readStatus(facts), null, "github")).toMatchObject({ state });
});

test("what is there of another pull request is not shown as said of this one", () => {
  // This timeline is about 12. Under status 13 its one comment is withheld though the pane still
  // has data; without a number there is no pane at all.
  const timeline = readItems([{ id: "1" }]);
  expect(mapPrPaneData(readStatus({}), timeline, "github")!.activity).toHaveLength(1);
  expect(mapPrPaneData(readStatus({ number: 13 }), timeline, "github")!.activity).toEqual([]);
  expect(mapPrPaneData(readStatus({ number: undefined }), timeline, "github")).toBeNull();
  // With a blank URL the identity falls back on forge, repository and number. When the number is
  // gone too, it is null.
  expect(getPullRequestIdentity(readStatus({ url: " ", repoOwner: "o", repoName: "r" }))).toBe("repo:github:o/r#12");
  expect(getPullRequestIdentity(readStatus({ url: " ", number: undefined }))).toBeNull();
});

/**
 * The null url makes mapCheck fall back on the pull request's own page.
 */
const check = (name: string, status: string, facts: object = {}) => ({ name, status, url: null, ...facts });
const summarize = (...checks: object[]) => {
  const data = mapPrPaneData(readStatus({ checks }), null, "github")!;
  return { checks: data.checks, summary: summarizeChecks(data.checks) };
};

// Neither check has a checkRunId, so both take their identity from run 1 and the second gets the
// suffix 2. The same duration reads 2m for the failed one and running 2m for the queued one, which
// maps to pending.
test("checks of one run are told apart", () => {
  const { checks } = summarize(
    check("a", "failure", { workflowRunId: 1, duration: "2m" }),
    check("b", "queued", { workflowRunId: 1, duration: "2m" }),
  );
  expect(checks).toMatchObject([
    { key: "github:workflow-run:1", timing: "2m", url: "https://x.y/12" },
    { key: "github:workflow-run:1:2", timing: "running 2m", status: "pending" },
  ]);
});

// Traits change the wording: warning and manual leave the outcome at failure and pending, while
// action_required turns pending into actionRequired.
test.each([
  [[], "none", ""],
  [[check("a", "failure")], "failure", "1 failing check"],
  [[check("a", "success"), check("b", "success"), check("c", "skipped")], "success", "2 successful, 1 skipped checks"],
  [[check("a", "failure", { traits: ["warning"] })], "failure", "1 warning check"],
  [[check("a", "pending", { traits: ["manual"] })], "pending", "1 manual check"],
  [[check("a", "pending", { traits: ["action_required"] })], "actionRequired", "1 needs action check"],
])("the checks %j come to %s", (checks, outcome, detail) => {
  expect(summarize(...checks).summary).toMatchObject({ outcome, detail });
});

const minute = 60_000;
const day = 24 * 60 * minute;
// One millisecond short of a minute or a day still counts in the smaller unit. A negative time
// lies in the future and reads as just now.
test.each([
  [-minute, "just now"],
  [minute - 1, "just now"],
  [minute, "1m ago"],
  [day - 1, "23h ago"],
  [29 * day, "29d ago"],
  [364 * day, "12mo ago"],
  [365 * day, "1y ago"],
])("after %i ms it was %s", (elapsed, age) => {
  // A fixed now of 1000 days keeps the result independent of the clock.
  expect(formatAge(1000 * day - elapsed, 1000 * day)).toBe(age);
});

test("an agent reads what was said, where, and how things stand", () => {
  // The builders are given no time to compare with, so this one is set back from the real clock.
  // The moments that pass meanwhile don't turn three days into four.
  const createdAt = Date.now() - 3 * day;
  const location = at("a.ts", { startLine: 3, line: 4, isResolved: false, isOutdated: true, threadId: "7" });
  const { activity, entries } = readItems([
    { id: "1", author: "Ana", createdAt, threadId: "7", location, url: "https://x.y/1", body: " Why?\n" },
    { id: "2", author: "Ben", createdAt, threadId: "7", body: "Because." },
    { id: "3", kind: "review", author: "Ana", reviewState: "approved", body: "" },
  ]);
  const [comment, , approval] = activity;
  const head = ["Merge request: !12 Vouchers", "Merge request URL: https://x.y/12", "URL: https://x.y/1"];
  // The approval stays in the activity because of its state, but without a body it gives no
  // attachment.
  expect(buildPullRequestActivityContextAttachment(request, approval!)).toBeNull();
  expect(buildPullRequestActivityContextAttachment(request, comment!)).toEqual({
    kind: "forge.change_request_comment",
    id: "12:1",
    title: "Ana",
    subtitle: "!12 Vouchers",
    text: [
      "GitLab merge request comment",
      ...head,
      "Author: Ana",
      "Created: 3d ago",
      "Location: a.ts:3-4 · unresolved · outdated · thread 7",
      "",
      "Why?",
    ].join("\n"),
    url: "https://x.y/1",
  });
  // Both comments name thread 7, so they form the first entry. Testing the kind narrows the type;
  // with another kind the value would be false and the match would fail.
  const [thread] = entries;
  expect(thread?.kind === "thread" && buildPullRequestThreadContextAttachment(request, thread)).toMatchObject({
    id: "12:thread:7",
    title: "a.ts:3-4",
    text: [
      "GitLab merge request review thread",
      ...head,
      "Location: a.ts:3-4",
      "Thread state: unresolved",
      "Note: this thread is outdated (the code it refers to has changed)",
      "",
      "Ana (3d ago):\nWhy?\n\n---\n\nBen (3d ago):\nBecause.",
    ].join("\n"),
  });
});

test("an agent reads the end of a failed check's log", () => {
  const [failed] = summarize(check("Test", "failure", { checkRunId: 5 })).checks;
  // The empty annotation and the job without an outcome bring out the fallback words, unknown
  // location and unknown.
  const details = CheckoutCheckDetailsSchema.parse({
    checkRunId: 5,
    name: "Test",
    detailsUrl: "https://x.y/run",
    truncated: true,
    annotations: [{ path: "a.ts", startLine: 3, annotationLevel: "warning", message: "No." }, {}],
    failedJobs: [{ jobId: 1, name: "unit", logTail: "one\ntwo", logTruncated: true }],
  });
  // The attachment's url is the details page, not the check's own url, which here is just the pull
  // request's.
  const { id, url, text } = buildPullRequestCheckContextAttachment(request, failed!, details);
  expect([id, url]).toEqual(["12:check-run:5", "https://x.y/run"]);
  expect(text.split("\n").slice(3)).toEqual([
    "Check: Test",
    "Status: failure",
    "Check URL: https://x.y/12",
    "Details URL: https://x.y/run",
    "",
    "Annotations:",
    "- a.ts:3 warning: No.",
    "- unknown location",
    "",
    "Failed jobs:",
    "- unit: unknown",
    "  ```",
    "  one",
    "  two",
    "  ```",
    "  Log tail truncated to the latest capped lines.",
    "",
    "Note: Check details were truncated by GitLab/API or local caps.",
  ]);
  // Without details there remain the three opening lines skipped above and the check's name,
  // status and URL: six in all.
  expect(buildPullRequestCheckContextAttachment(request, failed!, null).text.split("\n")).toHaveLength(6);
});

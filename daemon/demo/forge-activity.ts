import type { CheckoutCheckDetails, PullRequestTimelineItem } from "../../src/protocol/pull-request-messages.ts";
import { CheckoutCheckDetailsSchema, PullRequestTimelineItemSchema } from "../../src/protocol/pull-request-messages.ts";
import type { ForgeTimeline } from "./played-forge/forge-file.ts";
import { findPlayedNumber, playedRuns } from "./change-requests.ts";

const hour = 60 * 60 * 1000;
const site = "https://github.example.org/mara/supper";
const people = ["Mara Lindqvist", "Theo Okafor", "Priya Raman"];
const [mara, theo, priya] = people as [string, string, string];

type Said = { kind?: "comment" | "review"; author: string; hoursAgo: number; body?: string } & Record<string, unknown>;

/** What was said of the demo's change requests, each thread on lines that its branch really changes. */
export function playTimelines(now: Date): Record<string, ForgeTimeline> {
  function say(name: string, said: readonly Said[]): [string, ForgeTimeline] {
    const number = findPlayedNumber(name);
    const items = said.map(({ kind = "comment", hoursAgo, ...item }, index): PullRequestTimelineItem => {
      const id = `${number}${String(index).padStart(3, "0")}`;
      const createdAt = now.getTime() - hoursAgo * hour;
      const url = `${site}/pull/${number}#${kind}-${id}`;
      return PullRequestTimelineItemSchema.parse({ id, url, createdAt, kind, ...item });
    });
    return [`${number}`, { items, error: null }];
  }
  return Object.fromEntries([
    say("ready", [
      { author: theo, hoursAgo: 50, body: "This is only a line. Who has a minute?" },
      { kind: "review", author: priya, hoursAgo: 30, reviewState: "approved" },
      { kind: "review", author: mara, hoursAgo: 2, reviewState: "approved", body: "Fine with me. **Thank you!**" },
    ]),
    say("draft", [{ author: mara, hoursAgo: 5, body: "Tell me when I should look at it." }]),
    say("merged", [
      { kind: "review", author: mara, hoursAgo: 24 * 70, reviewState: "approved" },
      { author: theo, hoursAgo: 24 * 69, body: "It's in." },
    ]),
    say("failed", [
      { author: theo, hoursAgo: 40, body: "My aunt gave me one, and nobody could tell me what I still owe." },
      {
        kind: "review",
        id: "review-1",
        author: priya,
        hoursAgo: 26,
        reviewState: "changes_requested",
        body: "Nearly there. Two things before this can go in:\n\n- nobody should get money back\n- a voucher is a voucher, however small",
      },
      ...thread("t1", { path: "src/voucher.js", line: 5, isResolved: false }, [
        {
          reviewId: "review-1",
          author: priya,
          hoursAgo: 26,
          body: "A voucher of 15 euros on a bill of 12 leaves minus three. Take `Math.max(0, …)`.",
        },
        { author: theo, hoursAgo: 25, body: "Oh. Yes." },
        { author: priya, hoursAgo: 24, body: "The test for it is there already, and fails." },
      ]),
      ...thread("t2", { path: "src/voucher.js", startLine: 3, line: 4, isResolved: false }, [
        {
          reviewId: "review-1",
          author: priya,
          hoursAgo: 26,
          body: "Why? Fifty cents are fifty cents. I'd take both lines out.",
        },
      ]),
      ...thread("t3", { path: "src/voucher.js", line: 1, isResolved: true }, [
        { reviewId: "review-1", author: priya, hoursAgo: 26, body: "Say what the function gives." },
        { author: theo, hoursAgo: 25, body: "Done." },
      ]),
      ...thread("t4", { path: "test/voucher.test.js", line: 10, isResolved: false, isOutdated: true }, [
        { author: mara, hoursAgo: 20, body: "Is that the bill or the voucher?" },
      ]),
      ...thread("t5", undefined, [
        { author: mara, hoursAgo: 4, body: "Do we want vouchers at all?" },
        { author: theo, hoursAgo: 3, body: "Issue 9 says so." },
      ]),
      { kind: "review", author: mara, hoursAgo: 1, reviewState: "changes_requested" },
    ]),
    say("gitlab", [{ kind: "review", author: mara, hoursAgo: 7, reviewState: "approved" }]),
    refuse("conflicts", "forbidden", "You may not read what was said here."),
    refuse("silent", "not_found", "The forge doesn't know this change request."),
    refuse("queue", "unknown", ""),
    say("discussed", discuss()),
  ]);
}

function refuse(name: string, kind: "not_found" | "forbidden" | "unknown", message: string): [string, ForgeTimeline] {
  return [`${findPlayedNumber(name)}`, { items: [], error: { kind, message } }];
}

function thread(threadId: string, location: object | undefined, said: readonly Said[]): Said[] {
  return said.map((item) => ({ ...item, threadId, ...(location && { location: { ...location, threadId } }) }));
}

/** Two of every ten comments are a thread about the file's only line: a remark and its answer. */
function discuss(): Said[] {
  const said = Array.from({ length: 500 }, (_, index): Said => ({
    author: people[index % 3]!,
    hoursAgo: 500 - index,
    body: `Comment ${index + 1}. The file is called \`ideas/discussed.md\`, and says *nothing* yet:\n\n- a plan\n- a date`,
  }));
  const location = { path: "ideas/discussed.md", line: 1, isResolved: false };
  return said.map((item, index) =>
    index % 10 < 2 ? { ...item, ...thread(`d${Math.floor(index / 10)}`, location, [item])[0] } : item,
  );
}

const log = `> node --test --test-reporter=spec

✔ a voucher is taken off the bill
✖ a voucher never pays more than the bill
ℹ tests 2
ℹ pass 1
ℹ fail 1

✖ failing tests:

test at test/voucher.test.js:9:1
✖ a voucher never pays more than the bill
  AssertionError [ERR_ASSERTION]: Expected values to be strictly equal:

  -300 !== 0

      at TestContext.<anonymous> (test/voucher.test.js:10:10)`;

const job = (id: number, name: string, stage: string, status: string, facts: object = {}) => ({
  id,
  name,
  stage,
  status,
  ...facts,
});

const details = [
  {
    checkRunId: playedRuns.test,
    name: "Test",
    conclusion: "failure",
    output: { title: "1 of 2 tests failed", summary: null, text: null },
    failedJobs: [{ jobId: 9001, name: "test", conclusion: "failure", logTail: log }],
  },
  {
    checkRunId: playedRuns.spelling,
    name: "Spelling",
    conclusion: "failure",
    annotations: [
      {
        path: "src/voucher.js",
        startLine: 3,
        endLine: 3,
        annotationLevel: "warning",
        message: 'Write "a euro" in full.',
      },
    ],
  },
  {
    checkRunId: playedRuns.pipeline,
    name: "Pipeline",
    pipeline: {
      id: playedRuns.pipeline,
      status: "running",
      stages: [
        { name: "build", status: "success", jobs: [job(71, "compile", "build", "success", { durationSeconds: 75 })] },
        {
          name: "test",
          status: "running",
          jobs: [
            job(72, "unit", "test", "running"),
            job(73, "browser", "test", "pending"),
            job(74, "spelling", "test", "pending", { allowFailure: true }),
          ],
        },
        { name: "release", status: "manual", jobs: [job(75, "publish", "release", "manual", { allowFailure: true })] },
      ],
    },
  },
];

export const playedCheckDetails: Record<string, CheckoutCheckDetails> = Object.fromEntries(
  details.map((each) => [each.checkRunId, CheckoutCheckDetailsSchema.parse(each)]),
);

import { expect, test } from "vitest";
import { PullRequestTimelineResponseSchema } from "./pull-request-messages.ts";

const type = "pull_request_timeline_response";
const read = (payload?: unknown) => PullRequestTimelineResponseSchema.safeParse({ type, payload }).data?.payload;

test("a timeline without anything in it still reads", () => {
  expect(read()).toEqual({
    cwd: "",
    prNumber: null,
    items: [],
    truncated: false,
    error: null,
    requestId: "",
    githubFeaturesEnabled: true,
  });
});

test("unknown kinds of entries and errors read as known ones", () => {
  const gaps = { id: "", author: "unknown", body: "", createdAt: 0, url: "" };
  expect(read({ items: [{ kind: "event", body: "hi" }, { kind: "review" }] })?.items).toEqual([
    { ...gaps, kind: "comment", body: "hi" },
    { ...gaps, kind: "review", reviewState: "commented" },
  ]);
  expect(read({ items: ["hi"] })).toBeUndefined();
  expect(read({ error: "gone" })?.error).toEqual({ kind: "unknown", message: "" });
  expect(read({ error: { kind: "gone", message: "m" } })?.error).toEqual({ kind: "unknown", message: "m" });
  expect(read({ error: { kind: "forbidden" } })?.error).toEqual({ kind: "forbidden", message: "" });
});

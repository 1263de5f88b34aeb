import { expect, test } from "vitest";
import { selectPrHintFromStatus } from "./pull-request-hint";

const host = "https://forge.example";

test.each([
  [{ url: `${host}/o/r/pull/42` }, { number: 42, state: "closed", forge: "github" }],
  [
    { url: `${host}/o/r/pulls/42/files`, state: "open", forge: "gitea" },
    { number: 42, state: "open", forge: "gitea" },
  ],
  [
    { url: `${host}/g/p/-/merge_requests/7`, state: "open", isMerged: true },
    { number: 7, state: "merged" },
  ],
  [{ url: `${host}/o/r/pull/42abc` }, null],
  [{ url: "/o/r/pull/42" }, null],
  [{ url: "javascript:/pull/1//alert()" }, null],
])("%o shows as %o", (status, hint) => {
  expect(selectPrHintFromStatus(status)).toEqual(hint && expect.objectContaining(hint));
});

/*
 * Checks which addresses give a pull request hint, and which number, state and forge it then
 * carries.
 */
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
])("%o shows as %o", (status, hint) => {
  expect(selectPrHintFromStatus(status)).toMatchObject(hint);
});

// Digits must end at a slash or the path's end, and a bare path is no web address. The last one's
// path would match, so only the scheme stops it.
test.each([`${host}/o/r/pull/42abc`, "/o/r/pull/42", "javascript:/pull/1//alert()"])("%s shows nothing", (url) => {
  expect(selectPrHintFromStatus({ url })).toBeNull();
});

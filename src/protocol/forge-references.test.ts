import { expect, test } from "vitest";
import { extractForgeRefs } from "./forge-references.ts";

const at = (path: string) => `https://github.com${path}`;

test.each([
  ["who ends a sentence with it", `See ${at("/Ada/Split/pull/12")}.`, ["change_request:12"]],
  ["its pages, in any case", `(${at("/ADA/split/pull/12/files?w=1")})`, ["change_request:12"]],
  [
    "an issue and a change of one number",
    `${at("/ada/split/issues/7")} ${at("/ada/split/pull/7")}`,
    ["issue:7", "change_request:7"],
  ],
  [
    "no space behind it",
    `${at("/ada/split/pull/12")}、${at("/ada/split/pull/13")}을`,
    ["change_request:12", "change_request:13"],
  ],
  ["the same twice", `${at("/ada/split/issues/7")} ${at("/ada/split/issues/7#c1")}`, ["issue:7"]],
  [
    "no number",
    `${at("/ada/split/pull/12abc")} ${at("/ada/split/pull/0")} ${at("/ada/split/pull/99999999999999999999")}`,
    [],
  ],
  ["another repository", at("/ada/other/pull/1"), []],
  ["another site", "https://example.org/ada/split/pull/1", []],
  ["another forge's way", at("/ada/split/-/issues/1"), []],
  ["no path at all", at("/ada/split/pull/%E0%A4%A"), []],
])("%s", (_, text, expected) => {
  const keys = extractForgeRefs(text, "git@github.com:ada/split.git").map(({ kind, number }) => `${kind}:${number}`);
  expect(keys).toEqual(expected);
});

test("on a site of one's own any forge may be at home", () => {
  const text = "https://code.box:8443/a/b/c/-/merge_requests/3 https://code.box:8443/a/b/c/pulls/4";
  const refs = extractForgeRefs(text, "ssh://git@code.box:2222/a/b/c.git");
  expect(refs).toEqual([
    { kind: "change_request", number: 3 },
    { kind: "change_request", number: 4 },
  ]);
  expect(extractForgeRefs(text, null)).toEqual([]);
});

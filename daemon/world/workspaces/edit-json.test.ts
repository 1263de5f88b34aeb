import { expect, test } from "vitest";
import { editJson } from "./edit-json.ts";

const text = `{
\t"scripts": { "web": {"command": "npm start", "port": 3000}, "old": {} },

\t"worktree": {
\t\t"setup": ["npm ci",   "npm run build"]
\t},
\t"$schema": "x"
}`;

test.each([
  ["nothing", {}, text],
  ["a value", { scripts: { web: { command: "npm start", port: 80 }, old: {} } }, text.replace("3000", "80")],
  ["a key that goes", { scripts: { web: { command: "npm start", port: 3000 } } }, text.replace(', "old": {}', "")],
  ["an entry of a list", { worktree: { setup: ["npm ci", "make"] } }, text.replace("npm run build", "make")],
  ["the first of a list", { worktree: { setup: ["npm run build"] } }, text.replace('"npm ci",   ', "")],
  [
    "a new key",
    { worktree: { setup: ["npm ci", "npm run build"], teardown: ["make clean"] } },
    text.replace('"npm run build"]', '"npm run build"],\n\t\t"teardown": [\n\t\t\t"make clean"\n\t\t]'),
  ],
  [
    "a new key in one line",
    { scripts: { web: { command: "npm start", port: 3000, type: "x" }, old: {} } },
    text.replace("3000", '3000, "type": "x"'),
  ],
  [
    "the first key of a record",
    { scripts: { web: { command: "npm start", port: 3000 }, old: { command: "a" } } },
    text.replace('"old": {}', '"old": {\n\t\t"command": "a"\n\t}'),
  ],
  ["another kind of value", { worktree: { setup: "make" } }, text.replace('["npm ci",   "npm run build"]', '"make"')],
])("only what differs is written: %s", (_, change, expected) => {
  const after = { worktree: {}, scripts: {}, ...JSON.parse(text), ...change };
  expect(editJson(text, after)).toBe(expected);
  expect(editJson(text.replaceAll("\n", "\r\n"), after)).toBe(expected.replaceAll("\n", "\r\n"));
});

test("a key that stands there twice ends up with the right value", () => {
  expect(JSON.parse(editJson('{"a": 1, "a": 2}', { a: 3 }))).toEqual({ a: 3 });
});

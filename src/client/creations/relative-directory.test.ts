import { expect, test } from "vitest";
import { relativeDirectory } from "./relative-directory.ts";

test.each([
  ["/w", "/w/", ""],
  ["/w/a/b/", "/w", "/a/b"],
  ["C:\\w\\a", "C:/w", "/a"],
  ["/a", "/", "/a"],
])("%s lies in %s at '%s'", (agent, source, way) => {
  expect(relativeDirectory(agent, source)).toBe(way);
});

test.each([
  ["/w2", "/w"],
  ["/w", "/w/a"],
  ["/w/a/../..", "/w"],
  ["/w\\..\\a", "/w"],
])("%s does not lie in %s", (agent, source) => {
  expect(() => relativeDirectory(agent, source)).toThrow("Agent directory must be inside the workspace source");
});

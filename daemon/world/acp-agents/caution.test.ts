import { expect, test } from "vitest";
import { findCaution } from "./caution.ts";

test.each([
  ["gemini", "--acp"],
  ["/usr/local/bin/gemini", "--acp"],
])("%s can be kept from what a folder has for it", (...command) => {
  expect(findCaution({ command, env: {} }, "/folder")).toBeDefined();
});

test.each([
  ["npx", "-y", "@google/gemini-cli@0.52.0", "--acp"],
  ["node_modules/.bin/gemini", "--acp"],
])("%s may come from the folder itself", (...command) => {
  expect(findCaution({ command, env: {} }, "/folder")).toBeUndefined();
});

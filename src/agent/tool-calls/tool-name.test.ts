/*
 * Checks how tool names are sorted into three kinds. Each row runs all three predicates on one
 * name and compares the kinds that hold, joined in the fixed order speak, external, own, so an
 * expectation must list them in that order.
 */
import { expect, test } from "vitest";
import { isLikelyExternalToolName, isRuvakToolName, isSpeakToolName } from "./tool-name";

test.each<[name: string, kinds: string]>([
  ["Read", ""],
  ["speak_now", ""],
  ["a__b", ""],
  ["Speak", "speak external"],
  ["mcp__voice__speak", "speak external"],
  ["server__do_it", "external"],
  ["web/search", "external"],
  ["mcp__ruvak_dev__list_agents", "external own"],
  ["ruvak.agents.list", "external own"],
  ["mcp__ruvak", ""],
  ["ruvaks.agents", "external"],
])("%s is of the kinds: %s", (name, kinds) => {
  const found = [
    isSpeakToolName(name) && "speak",
    isLikelyExternalToolName(name) && "external",
    isRuvakToolName(name) && "own",
  ];
  expect(found.filter(Boolean).join(" ")).toBe(kinds);
});

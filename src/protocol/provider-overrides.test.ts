/*
 * Runs single overrides through the schema and compares the paths of the reported issues with
 * those expected.
 */
import { expect, test } from "vitest";
import { ProviderOverridesSchema } from "./provider-overrides.ts";

// Expected paths stand in the order in which the checks run. An empty `extends` counts as missing
// and is reported once, not also as unknown.
test.each([
  ["claude", { enabled: false }, []],
  ["mine", { extends: "claude", label: "Mine" }, []],
  ["mine", { extends: "acp", label: "Mine" }, ["mine.command"]],
  ["mine", { extends: "acp", label: "Mine", command: ["agent"] }, []],
  ["mine", { extends: "", command: ["agent"] }, ["mine.extends", "mine.label"]],
  ["mine", { extends: "other", label: "Mine" }, ["mine.extends"]],
  ["Mine", { extends: "claude" }, ["Mine", "Mine.label"]],
])("override %s %j: at fault %j", (id, override, expected) => {
  const result = ProviderOverridesSchema.safeParse({ [id]: override });
  // A successful parse has no `error`, which the fallback turns into an empty list.
  expect(result.error?.issues.map(({ path }) => path.join(".")) ?? []).toEqual(expected);
});

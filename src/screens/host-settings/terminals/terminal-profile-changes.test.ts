/*
 * Checks what becomes of typed arguments when a profile is edited or added, and that editing an
 * unknown id returns the same list.
 */
import { expect, test } from "vitest";
import { addTerminalProfile, editTerminalProfile } from "./terminal-profile-changes";

/**
 * The arguments "two words" and "" would not survive being joined and split again. The extra field
 * shows that an edit carries over what the form doesn't know.
 */
const stored = { id: "a", name: "Old", command: "run", args: ["two words", ""], icon: "codex", later: true };

test.each([
  [null, { args: ["two words", ""] }],
  ["  one   two ", { args: ["one", "two"] }],
  ["  ", {}],
])("arguments typed as %j", (args, expected) => {
  // Arguments are left out of the rest, so blank text expects no args key at all.
  const { args: _, ...rest } = stored;
  const draft = { name: "New", command: "go", args };
  expect(editTerminalProfile("a", draft)([stored])).toEqual([{ ...rest, name: "New", command: "go", ...expected }]);
  const added = [{ id: "b", name: "New", command: "go", ...(args?.trim() && expected) }];
  expect(addTerminalProfile("b", draft)([])).toEqual(added);
  expect(addTerminalProfile("b", draft)([{ ...stored, id: "b" }])).toEqual(added); // Its answer had got lost.
  const others = [stored];
  expect(editTerminalProfile("gone", draft)(others)).toBe(others);
});

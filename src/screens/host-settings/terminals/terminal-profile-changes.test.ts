import { expect, test } from "vitest";
import { addTerminalProfile, editTerminalProfile } from "./terminal-profile-changes";

const stored = { id: "a", name: "Old", command: "run", args: ["two words", ""], icon: "codex", later: true };

test.each([
  [null, { args: ["two words", ""] }],
  ["  one   two ", { args: ["one", "two"] }],
  ["  ", {}],
])("arguments typed as %j", (args, expected) => {
  const { args: _, ...rest } = stored;
  const draft = { name: "New", command: "go", args };
  expect(editTerminalProfile("a", draft)([stored])).toEqual([{ ...rest, name: "New", command: "go", ...expected }]);
  expect(addTerminalProfile(draft)([])).toEqual([
    { id: expect.any(String), name: "New", command: "go", ...(args?.trim() && expected) },
  ]);
});

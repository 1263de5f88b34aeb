/*
 * Checks the way of a project's config into an editable draft and back. An unedited draft must
 * give back the same config, odd values included, and an edit must touch only the field it is
 * about. The script helpers are tested for distinct ids and for finding a name used twice.
 */
import { expect, test } from "vitest";
import type { RuvakConfigRaw } from "@/protocol/project-config";
import { applyDraftToConfig, configToDraft, type ProjectConfigDraft } from "./config-draft";
import { addScriptDraft, findDoubleScriptName } from "./script-draft";

/**
 * Mixes valid entries with values that a form cannot show, such as a command of 7. The key "2" is
 * written second, but JavaScript lists integer-like keys first, so it leads the scripts.
 */
const full: RuvakConfigRaw = {
  $schema: "x",
  scripts: {
    web: { port: 3000, command: "npm start", type: "service", icon: "globe" },
    "2": { command: ["a", "b\nc"], type: "other" },
    odd: { command: 7, port: "auto" },
  },
  worktree: { terminals: [1], setup: ["if a\nthen b", "c"], teardown: "d\ne" },
  metadataGeneration: { title: { instructions: 7 }, commitMessage: "short", branchName: { instructions: " a ", b: 1 } },
};

test.each([{}, { worktree: {} }, { scripts: {}, metadataGeneration: 3 }, full])("%j comes back unedited", (config) => {
  const saved = applyDraftToConfig({ draft: configToDraft(config), base: config });
  // Comparing the JSON text also checks the order of the keys, which toEqual would ignore.
  expect(JSON.stringify(saved)).toBe(JSON.stringify(config));
});

/**
 * The change sees the whole draft and returns only the fields it replaces; the rest stays as read
 * from base.
 */
const edit = (base: RuvakConfigRaw, change: (draft: ProjectConfigDraft) => Partial<ProjectConfigDraft>) => {
  const draft = configToDraft(base);
  return applyDraftToConfig({ draft: { ...draft, ...change(draft) }, base });
};

test("an edit changes its own field alone", () => {
  // The blank line is dropped, and the untouched two-line command stays one entry while its
  // neighbors change.
  expect(edit(full, ({ setupText }) => ({ setupText: `first\n\n${setupText}!` })).worktree).toEqual({
    ...full.worktree,
    setup: ["first", "if a\nthen b", "c!"],
  });
  // A blank setup removes the key, and the teardown stays a string because it was one.
  expect(edit(full, () => ({ setupText: " ", teardownText: "f\ng" })).worktree).toEqual({
    terminals: [1],
    teardown: "f\ng",
  });
  expect(edit({}, () => ({ setupText: "a\nb", teardownText: "\n" }))).toEqual({ worktree: { setup: "a\nb" } });

  // An emptied prompt loses its instructions but keeps the neighboring b, a string becomes an
  // object once edited, and a blank prompt that was not there adds nothing.
  const prompts = { branchName: "", commitMessage: "long", pullRequest: "  " };
  expect(edit(full, () => ({ metadataPrompts: prompts })).metadataGeneration).toEqual({
    title: { instructions: 7 },
    commitMessage: { instructions: "long" },
    branchName: { b: 1 },
  });
  expect(edit({}, () => ({ metadataPrompts: { ...prompts, commitMessage: " " } }))).toEqual({});

  const { scripts } = edit(full, (draft) => {
    // The script with the key "2" comes first here, before web, for the reason given at the
    // fixture.
    const [list, web] = draft.scripts;
    const added = { ...addScriptDraft(draft.scripts), name: "new", commandText: "x\ny" };
    // The script named odd is not in the returned list, so it must be gone from the result; the
    // order of the others is swapped as well.
    return { scripts: [{ ...web!, type: "" }, { ...list!, commandText: "z\nb\nc" }, added] };
  });
  expect(scripts).toEqual({
    web: { port: 3000, command: "npm start", icon: "globe" },
    "2": { command: ["z", "b\nc"], type: "other" },
    new: { command: "x\ny" },
  });
});

test("two scripts made at once are two, and a name that both have is found", () => {
  const one = addScriptDraft([]);
  const other = addScriptDraft([one]);
  expect(other.id).not.toBe(one.id);
  expect(findDoubleScriptName([one, { ...other, name: "a" }])).toBeUndefined();
  expect(
    findDoubleScriptName([
      { ...one, name: "a" },
      { ...other, name: "a" },
    ]),
  ).toBe("a");
});

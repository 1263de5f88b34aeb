/*
 * Checks how an edited draft is carried over to newer versions of its config file. Each test opens
 * a file, edits the draft as a person would and lets other versions follow. It then looks at what
 * a save would write and which fields are contested.
 */
import { expect, test } from "vitest";
import type { RuvakConfigRaw } from "@/protocol/project-config";
import { applyDraftToConfig, type ProjectConfigDraft } from "./config-draft";
import { followConfigFile, openConfigFile, takeFromFile, type EditedConfig } from "./edited-config";
import { addScriptDraft } from "./script-draft";

/**
 * Makes each revision differ from the last. Two equal ones would count as the same file, and
 * following would return early without looking at the config.
 */
let size = 0;
const fileOf = (config: RuvakConfigRaw) => ({ config, revision: { mtimeMs: 1, size: (size += 1) } });

const command = (text: string) => ({ command: text });

const edit = (edited: EditedConfig, change: Partial<ProjectConfigDraft>): EditedConfig => ({
  ...edited,
  draft: { ...edited.draft, ...change },
});
/**
 * Only computes the config that a save would write, on top of the newest file that was followed.
 */
const save = ({ draft, file }: EditedConfig) => applyDraftToConfig({ draft, base: file.config });

test("what was typed stays when the file changes, and the rest follows", () => {
  const edited = edit(openConfigFile(fileOf({ worktree: { setup: "a", teardown: "b" } })), { setupText: "mine" });
  // The branch name entry has no instructions, so the form shows it as empty. It must still come
  // through the save as it is.
  const newer = fileOf({ worktree: { setup: "a", teardown: "c" }, metadataGeneration: { branchName: { x: 1 } } });
  const followed = followConfigFile(edited, newer);
  expect(followed.contested.size).toBe(0);
  expect(save(followed)).toEqual({ ...newer.config, worktree: { setup: "mine", teardown: "c" } });
  expect(followConfigFile(followed, newer)).toBe(followed);

  // There is another version of it, also when the file then changes elsewhere.
  const contested = followConfigFile(followed, fileOf({ worktree: { setup: "theirs" } }));
  // Here the setup is the same as in the version before, so this step finds no new conflict. The
  // field stays contested because the earlier mark is carried along.
  const still = followConfigFile(contested, fileOf({ worktree: { setup: "theirs", teardown: "d" } }));
  expect([contested, still].map((each) => [...each.contested])).toEqual([["setupText"], ["setupText"]]);
  expect(save(still)).toEqual({ worktree: { setup: "mine", teardown: "d" } });
  const taken = takeFromFile(still, "setupText");
  expect([save(taken), taken.contested.size]).toEqual([{ worktree: { setup: "theirs", teardown: "d" } }, 0]);
});

test("so it is with each script", () => {
  const opened = openConfigFile(fileOf({ scripts: { one: command("1"), two: command("2"), three: command("3") } }));
  const [one, two] = opened.draft.scripts;
  // Renames and changes "one", leaves "two" alone, and removes "three" by leaving it out.
  const edited = edit(opened, { scripts: [{ ...one!, name: "first", commandText: "mine" }, two!] });
  const others = { two: command("II"), three: command("3"), four: command("4") };

  // The port is not among the things compared, so a new one in the file is no conflict: it is
  // merged with the command typed here.
  const followed = followConfigFile(edited, fileOf({ scripts: { one: { ...command("1"), port: 80 }, ...others } }));
  expect(followed.contested.size).toBe(0);
  const first = { command: "mine", port: 80 };
  expect(save(followed).scripts).toEqual({ first, two: command("II"), four: command("4") });

  // Now "one" is gone from the file although it was edited here. That is a conflict, and the
  // edited script is kept until the person decides.
  const contested = followConfigFile(followed, fileOf({ scripts: others }));
  expect([...contested.contested]).toEqual(["scripts"]);
  expect(save(contested).scripts).toMatchObject({ first: command("mine") });
  expect(save(takeFromFile(contested, "scripts")).scripts).toEqual(others);
});

test("a script that was added or renamed is there once when the answer to its save got lost", () => {
  const opened = openConfigFile(fileOf({ scripts: { one: command("1") } }));
  const [one] = opened.draft.scripts;
  const added = { ...addScriptDraft([one!]), name: "two", commandText: "2" };
  const edited = edit(opened, { scripts: [{ ...one!, name: "first" }, added] });
  // The file comes back with the edits already in it, under ids made from the new names. The
  // scripts are matched by name, command and type instead, or each would be there twice.
  const followed = followConfigFile(edited, fileOf(save(edited)));
  expect(followed.draft.scripts.map(({ name }) => name)).toEqual(["first", "two"]);
  expect(followed.contested.size).toBe(0);
});

/*
 * Plays switchBranch against a scripted host and compares everything that happened, in order. The
 * fake client, dialog and toasts all write to one list of events, so a row checks not only what is
 * called but also that, say, the question comes before the stash is saved. Refreshing is a bare
 * mock and leaves no trace in the list.
 */
import type { TFunction } from "i18next";
import { expect, test, vi } from "vitest";
import type { StashEntry } from "@/protocol/checkout-records";
import { switchBranch } from "./switch-branch";

const stash = (index: number, branch: string, message = `On ${branch}`): StashEntry => ({
  index,
  branch,
  message,
  isRuvak: true,
});
/**
 * The capitals are on purpose: switchBranch lowercases the message before it looks for
 * "uncommitted".
 */
const dirty = { message: "You have UNCOMMITTED changes" };

interface Play {
  /** What the host says to each attempt to switch. */
  switches?: ({ message: string } | null)[];
  save?: { message: string };
  /** What is put away, each time that the host is asked. */
  stashes?: StashEntry[][];
  /** Why the answer never comes to a request to bring it back. */
  popFailure?: Error;
  confirm?: boolean;
}

const answer = (error: { message: string } | null | undefined) => ({ error: error ?? null });

/** Gives everything that happened, in order. */
async function play({ switches = [null], save, stashes = [], popFailure, confirm = true }: Play): Promise<string[]> {
  const events: string[] = [];
  const client = {
    checkoutSwitchBranch: async (_cwd: string, branch: string) => {
      events.push(`switch ${branch}`);
      // Each attempt uses up one answer, so [dirty, null] is a refusal and then a success. This
      // empties the row's own array, which is fine as long as a row is played once.
      return answer(switches.shift());
    },
    stashSave: async (_cwd: string, { branch }: { branch: string }) => {
      events.push(`save ${branch}`);
      return answer(save);
    },
    // The last list is kept and repeated, the earlier ones are used up. With [[b at 0], [c at 0, b
    // at 1]] the offer sees b at 0 and the second look finds it at 1, hence "pop 1".
    stashList: async () => ({ entries: (stashes.length > 1 ? stashes.shift() : stashes[0]) ?? [] }),
    stashPop: async (_cwd: string, index: number) => {
      events.push(`pop ${index}`);
      // Thrown after the event is noted, so the attempt shows even though it fails.
      if (popFailure) throw popFailure;
      return answer(null);
    },
  };
  await switchBranch(
    {
      client: client as never,
      cwd: "/w",
      refresh: vi.fn<() => Promise<void>>(),
      confirm: async ({ title }) => {
        // The fake t gives back the key without its prefix, so a question appears in the events as
        // "uncommittedTitle" or "restoreStashTitle".
        events.push(title);
        return confirm;
      },
      toast: { show: (text) => events.push(text as string), error: (text) => events.push(`! ${text}`) },
      t: ((key: string) => key.replace("branchSwitcher.", "")) as TFunction,
    },
    { from: "a", to: "b" },
  );
  return events;
}

// Each row holds a name, the script and the expected events; "! " marks an error toast. In the
// first row a stash exists but belongs to "a", so nothing is offered on arriving at "b". Where the
// second switch fails, the person is still on "a", and that same stash is offered back.
test.each<[string, Play, string[]]>([
  ["nothing is in the way", { stashes: [[stash(0, "a")]] }, ["switch b"]],
  ["the branch cannot be had", { switches: [{ message: "gone" }] }, ["switch b", "! gone"]],
  [
    "changes are put away first",
    { switches: [dirty, null], stashes: [[stash(0, "b")]] },
    ["switch b", "uncommittedTitle", "save a", "switch b"],
  ],
  ["the person would rather stay", { switches: [dirty], confirm: false }, ["switch b", "uncommittedTitle"]],
  [
    "they cannot be put away",
    { switches: [dirty], save: { message: "no" } },
    ["switch b", "uncommittedTitle", "save a", "! no"],
  ],
  [
    "all that for nothing: the changes come back",
    { switches: [dirty, { message: "gone" }], stashes: [[stash(0, "a")]] },
    ["switch b", "uncommittedTitle", "save a", "switch b", "! gone", "restoreStashTitle", "pop 0", "stashRestored"],
  ],
  [
    "somebody else has put something away meanwhile",
    { stashes: [[stash(0, "b")], [stash(0, "c"), stash(1, "b")]] },
    ["switch b", "restoreStashTitle", "pop 1", "stashRestored"],
  ],
  [
    "somebody else has taken it meanwhile",
    { stashes: [[stash(0, "b")], [stash(0, "b", "other")]] },
    ["switch b", "restoreStashTitle"],
  ],
  [
    "the line breaks while they come back",
    { stashes: [[stash(0, "b")]], popFailure: new Error("no line") },
    ["switch b", "restoreStashTitle", "pop 0", "! no line"],
  ],
])("%s", async (_name, game, events) => {
  expect(await play(game)).toEqual(events);
});

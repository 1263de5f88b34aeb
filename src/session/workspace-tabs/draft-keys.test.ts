/*
 * Pins the keys under which drafts are kept: spaces around ids are trimmed, and a blank id counts
 * as none.
 */
import { expect, test } from "vitest";
import { buildDraftStoreKey, buildNewWorkspaceDraftKey, isLegacyNewWorkspaceDraftKey } from "./draft-keys.ts";

test("a message that is being written has one key, whoever it is for", () => {
  expect(buildDraftStoreKey({ serverId: " s ", draftId: " d ", agentId: "a" })).toBe("draft:s:d");
  expect(buildDraftStoreKey({ serverId: "s", draftId: " ", agentId: " a " })).toBe("agent:s:a");
  expect([undefined, " ", " d "].map(buildNewWorkspaceDraftKey)).toEqual([
    "new-workspace",
    "new-workspace",
    "new-workspace:draft:d",
  ]);
  // Only the last goes on after "new-workspace:" with something other than "draft:", so it alone
  // is a legacy key.
  const keys = ["new-workspace", "new-workspace:draft:d", "new-workspace:s:/w"];
  expect(keys.filter(isLegacyNewWorkspaceDraftKey)).toEqual(["new-workspace:s:/w"]);
});

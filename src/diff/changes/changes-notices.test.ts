import { expect, test } from "vitest";
import { i18n } from "@/i18n/i18n";
import type { CheckoutStatus } from "@/replica/checkout/checkout-status";
import { buildForgeSetupMessage, computeChangesEmptyAction, resolveFocusRequest } from "./changes-notices";

const git = (isDirty: boolean, ahead: number) =>
  ({ isGit: true, isDirty, aheadBehind: { ahead, behind: 0 } }) as CheckoutStatus;

test.each([
  ["base", git(true, 2), false, "uncommitted"],
  ["base", git(false, 2), false, null],
  ["uncommitted", git(false, 2), false, "base"],
  ["uncommitted", git(false, 0), false, null],
  ["uncommitted", git(false, 2), true, null],
  ["uncommitted", null, false, null],
] as const)("an empty %s comparison leads to what there is to see", (diffMode, status, hideWhitespace, action) => {
  expect(computeChangesEmptyAction({ diffMode, status, hideWhitespace })).toBe(action);
});

test.each([
  ["github", "cli_missing", false, "Install the gh CLI to use GitHub features."],
  ["gitlab", "cli_missing", false, null],
  ["gitlab", "unauthenticated", true, "Run glab auth login --hostname git.example.org to use GitLab features."],
  ["github", "no_remote", true, null],
  ["github", undefined, true, null],
] as const)("what %s needs on the host is said while it is %s", (forge, authState, hasForgeProviders, message) => {
  const remoteUrl = "git@git.example.org:a/b.git";
  expect(buildForgeSetupMessage({ forge, authState, hasForgeProviders, remoteUrl }, i18n.t)).toBe(message);
});

test("the newest wish for a file holds, whoever had it", () => {
  const here = { path: "here", revision: 5 };
  expect(resolveFocusRequest(here, { path: "there", revision: 4 })).toBe(here);
  expect(resolveFocusRequest(here, { path: "there", revision: 6 })).toEqual({ path: "there", revision: 6 });
  expect(resolveFocusRequest(null, null)).toBeNull();
});

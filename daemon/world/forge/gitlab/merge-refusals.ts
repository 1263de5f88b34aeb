import type { MergeMethod } from "../../../../src/protocol/pull-request-messages.ts";
import { ForgeError } from "../forge-error.ts";
import type { GitLabProject, MergeRequest } from "./gitlab-records.ts";

function refuse(reason: string): never {
  throw new ForgeError("refused", `${reason} Choose another way to merge.`);
}

/**
 * On GitLab the project decides how it merges, and the request can only ask for its commits to be squashed. What the person
 * has chosen is refused where something else would happen.
 */
export function requireMethod({ merge_method, squash_option }: GitLabProject, method: MergeMethod): void {
  if (method === "squash") {
    if (squash_option === "never") refuse("This project doesn't squash commits.");
    return;
  }
  if (squash_option === "always") refuse("This project squashes the commits of every merge request.");
  if (method === "merge" && merge_method === "ff") refuse("This project makes no merge commits.");
  if (method === "rebase" && merge_method && merge_method !== "ff")
    refuse("This project makes a merge commit each time.");
}

/** GitLab answers with no more than a number, and keeps the reason in the request. */
const reasons = new Map([
  ["approvals_syncing", "it is still counting the approvals"],
  ["blocked_status", "another merge request has to be merged first"],
  ["merge_request_blocked", "another merge request has to be merged first"],
  ["broken_status", "the branches can't be merged"],
  ["checking", "it is still finding out whether the branches can be merged. Try again in a moment"],
  ["unchecked", "it is still finding out whether the branches can be merged. Try again in a moment"],
  ["preparing", "it is still finding out what has changed. Try again in a moment"],
  ["ci_must_pass", "its pipeline has to succeed first"],
  ["ci_still_running", "its pipeline is still running"],
  ["conflict", "it has conflicts with the branch that it is for"],
  ["discussions_not_resolved", "some of its threads are not resolved"],
  ["draft_status", "it is a draft"],
  ["need_rebase", "its branch has to be rebased first"],
  ["not_approved", "it lacks approvals"],
  ["not_open", "it is no longer open"],
  ["requested_changes", "a reviewer has requested changes"],
]);

/** What to tell the person of a merge that has failed. */
export async function explainRefusedMerge(error: unknown, readRequest: () => Promise<MergeRequest>): Promise<unknown> {
  if (!(error instanceof ForgeError) || !error.status) return error;
  const { status } = error;
  if (status === 409) return new ForgeError("moved", error.message, status);
  if (![401, 405, 406, 422].includes(status)) return error;
  const request = await readRequest().catch(() => undefined);
  if (!request) return error;
  // This is also how GitLab answers somebody who is signed in and may not merge.
  if (status === 401) return new ForgeError("forbidden", "You may not merge this on GitLab: ask a maintainer.", status);
  const reason = request.detailed_merge_status ?? "";
  const words = request.merge_error ?? reasons.get(reason) ?? reason.replaceAll("_", " ");
  return words ? new ForgeError("refused", `GitLab can't merge it: ${words}.`, status) : error;
}

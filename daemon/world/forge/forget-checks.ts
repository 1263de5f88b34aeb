import { isRecord } from "../../../src/base/is-record.ts";
import type { CheckoutPrStatus } from "../../../src/protocol/checkout-records.ts";
import { normalizeForge, type ForgeId } from "../../../src/protocol/forge.ts";
import { git } from "../checkouts/git.ts";
import type { CheckoutSummary } from "../checkouts/read-checkout.ts";
import { findRemotePlace } from "./choose-request.ts";

const giteasFacts = { ciStatus: null, mergeable: false };
/** The forges' own words for a commit of which nothing is known yet, as far as they tell how its checks went. */
const factsOfNew: Record<ForgeId, object> = {
  github: { mergeStateStatus: "UNKNOWN" },
  gitlab: { detailedMergeStatus: "unchecked", pipelineStatus: null, pipelineId: null, pipelineUrl: null },
  gitea: giteasFacts,
  forgejo: giteasFacts,
  codeberg: giteasFacts,
};

/** What still holds before the forge has told anew: checks say nothing of what somebody has pushed after them. */
export async function forgetOldChecks(
  cwd: string,
  checkout: CheckoutSummary | undefined,
  status: CheckoutPrStatus | null,
): Promise<CheckoutPrStatus | null> {
  if (!checkout || status?.state !== "open" || isLatest(checkout, status.headCommit)) return status;
  const { headCommit, forgeSpecific: facts, forge } = status;
  const [checked, latest] = await findCommits(cwd, [`${headCommit}^{commit}`, findRemotePlace(checkout)]);
  if (!latest || latest === headCommit) return status;
  if (!headCommit) return { ...status, headCommit: latest }; // Earlier versions of this host didn't note it.
  // What isn't here yet was pushed elsewhere, and is newer than the latest that this host knows of.
  if (!checked) return status;
  const forgeSpecific = isRecord(facts) ? { ...facts, ...factsOfNew[normalizeForge(forge)] } : facts;
  return { ...status, headCommit: latest, mergeable: "UNKNOWN", checks: [], checksStatus: "none", forgeSpecific };
}

/** Whether it is what the remote has, as far as this host has heard. Most often that is known without asking git. */
function isLatest(checkout: CheckoutSummary, headCommit: string | undefined): boolean {
  const { commit, upstream, aheadOfOrigin, behindOfOrigin } = checkout;
  const isInSync = upstream === findRemotePlace(checkout) && aheadOfOrigin === 0 && behindOfOrigin === 0;
  return isInSync && commit === headCommit;
}

/** Those that are here. */
async function findCommits(cwd: string, names: readonly string[]): Promise<(string | undefined)[]> {
  const found = await git(cwd, ["cat-file", "--batch-check=%(objectname)"], { input: names.join("\n") }).catch(
    () => "",
  );
  return found.split("\n").map((line) => (line.includes(" ") ? undefined : line));
}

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

/** What a forge has told of a branch's request. */
interface ToldRequest {
  /** Null without one. */
  status: CheckoutPrStatus | null;
  /** What the checks were made of. Earlier versions of this host didn't note it. */
  checkedCommit: string | undefined;
}

/** What still holds before the forge has told anew: checks say nothing of what somebody has pushed after them. */
export async function forgetOldChecks(
  cwd: string,
  checkout: CheckoutSummary | undefined,
  told: ToldRequest,
): Promise<ToldRequest> {
  const { status, checkedCommit } = told;
  if (!checkout || status?.state !== "open" || isLatest(checkout, checkedCommit)) return told;
  const [checked, latest] = await findCommits(cwd, [`${checkedCommit}^{commit}`, findRemotePlace(checkout)]);
  if (!latest || latest === checkedCommit) return told;
  if (!checkedCommit) return { status, checkedCommit: latest };
  // What isn't here yet was pushed elsewhere, and is newer than the latest that this host knows of.
  if (!checked) return told;
  const { forgeSpecific: facts, forge } = status;
  const forgeSpecific = isRecord(facts) ? { ...facts, ...factsOfNew[normalizeForge(forge)] } : facts;
  return {
    status: { ...status, mergeable: "UNKNOWN", checks: [], checksStatus: "none", forgeSpecific },
    checkedCommit: latest,
  };
}

/** Whether it is what the remote has, as far as this host has heard. Most often that is known without asking git. */
function isLatest(checkout: CheckoutSummary, checkedCommit: string | undefined): boolean {
  const { commit, upstream, aheadOfOrigin, behindOfOrigin } = checkout;
  const isInSync = upstream === findRemotePlace(checkout) && aheadOfOrigin === 0 && behindOfOrigin === 0;
  return isInSync && commit === checkedCommit;
}

/** Those that are here. */
async function findCommits(cwd: string, names: readonly string[]): Promise<(string | undefined)[]> {
  const found = await git(cwd, ["cat-file", "--batch-check=%(objectname)"], { input: names.join("\n") }).catch(
    () => "",
  );
  return found.split("\n").map((line) => (line.includes(" ") ? undefined : line));
}

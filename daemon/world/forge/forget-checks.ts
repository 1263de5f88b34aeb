import { isRecord } from "../../../src/base/is-record.ts";
import type { CheckoutPrStatus } from "../../../src/protocol/checkout-records.ts";
import { normalizeForge, type ForgeId } from "../../../src/protocol/forge.ts";
import { git } from "../checkouts/git.ts";
import type { CheckoutSummary } from "../checkouts/read-checkout.ts";
import { findRemotePlace } from "./choose-request.ts";

const giteasFacts = { ciStatus: null };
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
  const { status } = told;
  if (!checkout || status?.state !== "open") return told;
  const latest = await findPushed(cwd, checkout);
  const { checkedCommit = latest } = told;
  if (!latest || latest === checkedCommit) return { status, checkedCommit };
  // What isn't here yet was pushed elsewhere, and is newer than the latest that this host knows of.
  if (!(await findCommit(cwd, `${checkedCommit}^{commit}`))) return told;
  const { forgeSpecific: facts, forge } = status;
  const forgeSpecific = isRecord(facts) ? { ...facts, ...factsOfNew[normalizeForge(forge)] } : facts;
  return {
    status: { ...status, mergeable: "UNKNOWN", checks: [], checksStatus: "none", forgeSpecific },
    checkedCommit: latest,
  };
}

/** By what a folder was found to hold: a forge can be away for long, and is looked for again and again. */
const pushed = new WeakMap<CheckoutSummary, Promise<string | undefined>>();

/** The last commit that the remote has of the branch, as far as this host has heard. */
function findPushed(cwd: string, checkout: CheckoutSummary): Promise<string | undefined> {
  const found = pushed.get(checkout) ?? findCommit(cwd, findRemotePlace(checkout));
  pushed.set(checkout, found);
  return found;
}

async function findCommit(cwd: string, name: string): Promise<string | undefined> {
  return (await git(cwd, ["rev-parse", "--verify", "--quiet", name]).catch(() => "")).trim() || undefined;
}

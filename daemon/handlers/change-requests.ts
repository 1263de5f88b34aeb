import type { MessageFamily } from "../sessions/message-family.ts";
import { describeCheckoutError } from "../world/checkouts/checkout-error.ts";
import { createRequest, mergeRequest, setAutoMerge } from "../world/forge/change-requests.ts";
import { asIsNow } from "../world/forge/forge.ts";
import type { World } from "../world/world.ts";
import { writeRequestText } from "../world/written-texts/write-request-text.ts";
import { changeCheckout, type Act, type Place } from "./checkout-changes.ts";

async function readCheckDetails(
  { cwd, ...run }: { cwd: string; checkRunId?: number; workflowRunId?: number; changeRequestNumber?: number },
  { world }: { world: World },
) {
  try {
    return { cwd, success: true, details: await world.forge.readCheckDetails(cwd, run), error: null };
  } catch (error) {
    return { cwd, success: false, details: null, error: await describeCheckoutError(cwd, error) };
  }
}

/** Whatever comes of it, clients see what the forge says then: a change can have happened without an answer. */
async function changeOnForge(world: World, place: Place, act: Act) {
  const outcome = await changeCheckout(world, place, act);
  await world.forge.read(place.cwd, asIsNow);
  return outcome;
}

async function changeAutoMerge(
  {
    enabled,
    mergeMethod = "merge",
    ...place
  }: Place & { enabled: boolean; mergeMethod?: "merge" | "squash" | "rebase" },
  { world }: { world: World },
) {
  const method = enabled ? mergeMethod : null;
  const act: Act = (branch) => setAutoMerge(world.forge, place.cwd, { branch, method });
  return { ...(await changeOnForge(world, place, act)), enabled };
}

export const changeRequests: MessageFamily = {
  features: [
    "checkoutForgeSetAutoMerge",
    "checkoutGithubSetAutoMerge",
    "forgeProviders",
    "forgeCheckDetails",
    "githubCheckDetails",
  ],
  handlers: {
    async checkout_pr_status_request({ cwd }, { world, client }) {
      world.forgeWatch.visit(client, cwd);
      return { ...(await world.forge.read(cwd)), cwd };
    },
    async pull_request_timeline_request({ cwd, prNumber }, { world: { forge, forgeWatch }, client }) {
      forgeWatch.visit(client, cwd);
      const { authState, githubFeaturesEnabled } = forge.get(cwd) ?? (await forge.read(cwd));
      void forge.read(cwd); // What is said in it, and what has become of it, should be of the same age.
      return { cwd, prNumber, githubFeaturesEnabled, authState, ...(await forge.readTimeline(cwd, prNumber)) };
    },
    "checkout.forge.get_check_details.request": readCheckDetails,
    "checkout.github.get_check_details.request": readCheckDetails,
    async checkout_pr_create_request({ cwd, shown, ...wanted }, { world }) {
      let created: { url: string; number: number } | undefined;
      const write = (ref: string) => writeRequestText(world, cwd, { ...wanted, ref });
      const { error } = await changeOnForge(world, { cwd, shown }, async (branch) => {
        created = await createRequest(world.forge, cwd, { branch, baseRef: wanted.baseRef, write });
      });
      return { cwd, url: created?.url ?? null, number: created?.number ?? null, error };
    },
    checkout_pr_merge_request: ({ mergeMethod, ...place }, { world }) =>
      changeOnForge(world, place, (branch) =>
        mergeRequest(world.forge, place.cwd, { branch, method: mergeMethod, shownCommit: place.shown?.commit }),
      ),
    "checkout.forge.set_auto_merge.request": changeAutoMerge,
    "checkout.github.set_auto_merge.request": changeAutoMerge,
  },
};

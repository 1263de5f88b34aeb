import type { MessageFamily } from "../sessions/message-family.ts";
import type { World } from "../world/world.ts";
import { describeCheckoutError } from "../world/checkouts/checkout-error.ts";
import { changeCheckout } from "./checkout-changes.ts";

async function readCheckDetails(
  { cwd, checkRunId, workflowRunId }: { cwd: string; checkRunId?: number; workflowRunId?: number },
  { world }: { world: World },
) {
  try {
    const details = await world.forge.readCheckDetails(checkRunId ?? workflowRunId ?? 0);
    return { cwd, success: true, details, error: null };
  } catch (error) {
    return { cwd, success: false, details: null, error: await describeCheckoutError(cwd, error) };
  }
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
    checkout_pr_status_request: async ({ cwd }, { world }) => ({ ...(await world.forge.read(cwd)), cwd }),
    async pull_request_timeline_request({ cwd, prNumber }, { world: { forge } }) {
      const { authState, githubFeaturesEnabled } = forge.get(cwd) ?? (await forge.read(cwd));
      const timeline = await forge.readTimeline(prNumber);
      return { cwd, prNumber, truncated: false, githubFeaturesEnabled, authState, ...timeline };
    },
    "checkout.forge.get_check_details.request": readCheckDetails,
    "checkout.github.get_check_details.request": readCheckDetails,
    async checkout_pr_create_request({ cwd, ...wanted }, { world }) {
      let created: { url: string; number: number } | undefined;
      const { error } = await changeCheckout(world, cwd, async () => {
        created = await world.forge.create(cwd, wanted);
      });
      return { cwd, url: created?.url ?? null, number: created?.number ?? null, error };
    },
    checkout_pr_merge_request: ({ cwd, mergeMethod }, { world }) =>
      changeCheckout(world, cwd, () => world.forge.merge(cwd, mergeMethod)),
    "checkout.forge.set_auto_merge.request": async ({ cwd, enabled, mergeMethod = "merge" }, { world }) => ({
      ...(await changeCheckout(world, cwd, () => world.forge.setAutoMerge(cwd, enabled ? mergeMethod : null))),
      enabled,
    }),
    "checkout.github.set_auto_merge.request": async ({ cwd, enabled, mergeMethod = "merge" }, { world }) => ({
      ...(await changeCheckout(world, cwd, () => world.forge.setAutoMerge(cwd, enabled ? mergeMethod : null))),
      enabled,
    }),
  },
};

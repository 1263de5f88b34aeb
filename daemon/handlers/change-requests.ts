import type { MessageFamily } from "../sessions/message-family.ts";
import { changeCheckout } from "./checkout-changes.ts";

export const changeRequests: MessageFamily = {
  features: ["checkoutForgeSetAutoMerge", "checkoutGithubSetAutoMerge", "forgeProviders"],
  handlers: {
    checkout_pr_status_request: async ({ cwd }, { world }) => ({ ...(await world.forge.read(cwd)), cwd }),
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

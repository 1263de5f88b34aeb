import type { ForgeSearchItem, ForgeSearchKind } from "../../src/protocol/pull-request-messages.ts";
import type { MessageFamily } from "../sessions/message-family.ts";

const readKinds = (kinds: readonly ForgeSearchKind[] | undefined): ForgeSearchItem["kind"][] | undefined =>
  kinds?.map((kind) => (/pr$|change_request/.test(kind) ? "change_request" : "issue"));

export const forgeSearches: MessageFamily = {
  features: ["forgeSearch"],
  handlers: {
    "forge.search.request": ({ cwd, query, limit, kinds }, { world }) =>
      world.forge.search(cwd, { query, limit, kinds: readKinds(kinds) }),
    /** For clients that know one forge only, and other words. */
    async github_search_request({ cwd, query, limit, kinds }, { world }) {
      const { items, authState, error } = await world.forge.search(cwd, { query, limit, kinds: readKinds(kinds) });
      const isEnabled = authState === "authenticated";
      const olderItems = items.map((item) => ({ ...item, kind: item.kind === "change_request" ? "pr" : "issue" }));
      return { items: olderItems, authState, error, featuresEnabled: isEnabled, githubFeaturesEnabled: isEnabled };
    },
  },
};

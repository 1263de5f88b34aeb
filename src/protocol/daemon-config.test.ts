/*
 * Pins down how the two configuration schemas treat what is left out, what is unknown and what is
 * malformed. A whole configuration gets its defaults filled in, while a patch must not gain
 * top-level keys that its sender didn't write.
 */
import { expect, test } from "vitest";
import { MutableDaemonConfigPatchSchema, MutableDaemonConfigSchema } from "./daemon-config.ts";

/**
 * The smallest valid configuration: `mcp` is the one key without a default that must be there.
 */
const mcp = { injectIntoAgents: true };

test("what an older daemon doesn't report reads as its default, and what a newer one adds stays", () => {
  // The unlisted `later` stands both inside a provider and at the top, since each record has to be
  // open by itself.
  const provider = { enabled: true, later: 1 };
  expect(MutableDaemonConfigSchema.parse({ mcp, providers: { claude: provider }, later: 2 })).toEqual({
    mcp,
    providers: { claude: provider },
    later: 2,
    browserTools: { enabled: false },
    metadataGeneration: { providers: [] },
    autoArchiveAfterMerge: false,
    enableTerminalAgentHooks: false,
    appendSystemPrompt: "",
  });
});

// The empty patch matters most: a default on a top-level key would make every patch reset that
// setting. The defaults inside `browserTools` and `metadataGeneration` do apply once the record is
// given.
test.each([
  ["nothing", {}, {}],
  [
    "one provider's switch",
    { providers: { claude: { enabled: false } } },
    { providers: { claude: { enabled: false } } },
  ],
  ["an unlisted key", { hostnames: ["a"] }, { hostnames: ["a"] }],
  ["empty records", { browserTools: {}, relay: {} }, { browserTools: { enabled: false }, relay: {} }],
  ["no list of writers", { metadataGeneration: {} }, { metadataGeneration: { providers: [] } }],
])("a patch of %s changes no more than it says", (_, patch, sent) => {
  expect(MutableDaemonConfigPatchSchema.parse(patch)).toEqual(sent);
});

// `skills` is a strict object, unlike the records around it, so an unlisted key there is refused
// instead of kept.
test.each([
  ["tools of agents unknown", MutableDaemonConfigSchema, { mcp: {} }],
  ["more in the skills", MutableDaemonConfigSchema, { mcp, skills: { later: 1 } }],
  ["a plugin id in capitals", MutableDaemonConfigSchema, { mcp, plugins: { A: { source: "directory", path: "/a" } } }],
  ["a provider without a name to remove", MutableDaemonConfigPatchSchema, { removeProviders: [""] }],
])("refused: %s", (_, schema, value) => {
  expect(schema.safeParse(value).success).toBe(false);
});

/*
 * Checks the rows for slash commands from the merging of the sources to their order on screen. The
 * names clash on purpose: provider and plugin both have `fix`, the provider also has the app's
 * `archive`, and `tip` comes twice.
 */
import { afterEach, expect, test, vi } from "vitest";
import { i18n } from "@/i18n/i18n";
import { buildCommandAutocompleteOptions, listSlashCommandEntries } from "./command-options";

const provider = [
  { name: "fix", description: "Mend it", argumentHint: "[what]" },
  { name: "archive", description: "The agent's own", argumentHint: "" },
  { name: "prefix", description: "", argumentHint: "", kind: "skill" as const },
];
const plugin = { pluginId: "p", description: "", argumentHint: "", run: async () => {} };
const plugins = ["fix", "tip", "tip"].map((name) => ({ ...plugin, name }));

afterEach(() => void vi.restoreAllMocks());

/** As the rows stand, from the top. */
function list(query: string, { isInline = false, isDraft = false } = {}) {
  const entries = listSlashCommandEntries({ provider, plugins, hasClientCommands: !isDraft });
  // `start` and `end` play no part here; only the position and the query are read.
  const command = { start: 0, end: 0, query, position: isInline ? ("inline" as const) : ("start" as const) };
  return buildCommandAutocompleteOptions(entries, command, i18n.t).map(({ type, label }) => `${label} ${type}`);
}

test("each name is offered once, and the first to be chosen is never what archives an agent", () => {
  const warn = vi.spyOn(console, "warn").mockReturnValue();
  // The merged order is fix, prefix, tip, fresh, archive, and the rows stand the other way round,
  // so the agent's `/fix` is nearest to the input's end of the list.
  expect(list("")).toEqual([
    "/archive client_command",
    "/fresh client_command",
    "/tip plugin_command",
    "/prefix provider_command",
    "/fix provider_command",
  ]);
  // The provider's `archive` is dropped without a word: only plugins are told of a clash.
  expect(warn.mock.calls).toEqual([
    ["[Plugins] Client slash command /fix from p ignored; provider command wins"],
    ["[Plugins] Client slash command /tip from p ignored; plugin command wins"],
  ]);
});

test.each([
  ["the best match is the last row", "fi", {}, ["/prefix provider_command", "/fix provider_command"]],
  ["a word that agents know leads to nothing else", "restart", {}, []],
  ["skills alone make sense within a message", "", { isInline: true }, ["/prefix provider_command"]],
  ["a draft's agent has its names for itself", "archive", { isDraft: true }, ["/archive provider_command"]],
])("%s", (_, query, place, rows) => {
  // `fix` clashes in each of these cases, so the warning is silenced.
  vi.spyOn(console, "warn").mockReturnValue();
  expect(list(query, place)).toEqual(rows);
});

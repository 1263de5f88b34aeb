import { expect, test, vi } from "vitest";
import { resolvePluginClientSlashCommand } from "./resolve-plugin-slash-command";

vi.spyOn(console, "warn").mockImplementation(() => {}); // Names that are taken are told of.

const command = (name: string) => ({ pluginId: "p", name, description: "", argumentHint: "", run: async () => {} });
const plugins = ["todo", "review", "archive"].map(command);
const provider = [{ name: "review", description: "", argumentHint: "" }];

test.each([
  ["/todo", { command: plugins[0], args: "" }],
  [" /todo  find\nall ", { command: plugins[0], args: "find\nall" }],
  ["/todos", undefined],
  ["See /todo", undefined],
  ["/review", undefined],
  ["/archive", undefined],
])("%j runs %o", (text, found) => {
  const typed = { text, plugins, provider, hasClientCommands: true };
  expect(resolvePluginClientSlashCommand({ ...typed, hasAttachments: false })).toEqual(found);
  expect(resolvePluginClientSlashCommand({ ...typed, hasAttachments: true })).toBeUndefined();
});

test("a plugin's command runs also before the agent's own are known", () => {
  const typed = { text: "/todo now", hasAttachments: false, plugins, provider: undefined, hasClientCommands: true };
  expect(resolvePluginClientSlashCommand(typed)).toEqual({ command: plugins[0], args: "now" });
});

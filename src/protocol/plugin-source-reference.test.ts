/*
 * Checks how a one-line plugin reference is split into source and folder, and how it is put
 * together again. Each row is parsed and then formatted back to the same text, so the two
 * directions can't drift apart. Installation lines are only formatted.
 */
import { expect, test } from "vitest";
import {
  formatPluginInstallation,
  formatPluginSourceReference,
  parsePluginSourceReference,
} from "./plugin-source-reference.ts";

// The last colon splits only if a portable path follows it. "C:\plugins\lint" stays whole because
// its leading backslash makes an empty first piece, while "C:plugins\lint" splits after "C".
test.each([
  ["npm:tools", "npm:tools"],
  ["npm:tools:plugins/lint", "npm:tools", "plugins/lint"],
  ["npm:tools:.", "npm:tools", "."],
  ["npm:tools:../lint", "npm:tools:../lint"],
  ["npm:tools:plugins//lint", "npm:tools:plugins//lint"],
  ["npm:me@tools:lint", "npm:me@tools", "lint"],
  ["github:team/repo:plugins/lint", "github:team/repo", "plugins/lint"],
  ["github:me@host:lint", "github:me@host:lint"],
  ["/srv/plugins/lint", "/srv/plugins/lint"],
  ["C:\\plugins\\lint", "C:\\plugins\\lint"],
  ["C:plugins\\lint", "C", "plugins\\lint"],
  ["tools:plugins/lint", "tools", "plugins/lint"],
  ["plugins/lint:", "plugins/lint:"],
  ["me@host:team/repo", "me@host:team/repo"],
  ["me@host:team/repo:lint", "me@host:team/repo", "lint"],
  ["https://host:8080", "https://host:8080"],
  ["https://host:8080/repo", "https://host:8080/repo"],
  ["git://host/repo:lint", "git://host/repo", "lint"],
])("%s is %s and %s", (reference, source, pluginPath?: string) => {
  // `toEqual` ignores undefined properties, so rows without a third entry expect no `pluginPath`.
  expect(parsePluginSourceReference(reference)).toEqual({ source, pluginPath });
  expect(formatPluginSourceReference(source, pluginPath)).toBe(reference);
});

test.each(["", "/lint", "\\lint", "a/../lint", "C:lint"])("no plugin lies in %j", (path) => {
  expect(() => formatPluginSourceReference("npm:tools", path)).toThrow("must be a portable path");
});

const commit = "0123456789abcdef0123456789abcdef01234567";

// A git commit is cut to 12 characters, a package version stays whole, and an empty revision drops
// the separator too.
test.each([
  ["/srv/lint · 2", { kind: "directory", path: "/srv/lint" }, "2"],
  ["npm:tools · 1.4.0", { kind: "npm", packageName: "tools", pluginPath: "." }, "1.4.0"],
  ["npm:tools:lint", { kind: "npm", packageName: "tools", pluginPath: "lint" }, ""],
  ["git:me@host:repo:lint · 0123456789ab", { kind: "git", remote: "me@host:repo", pluginPath: "lint" }, commit],
] as const)("%s", (text, identity, currentRevision) => {
  expect(formatPluginInstallation({ identity, currentRevision })).toBe(text);
});

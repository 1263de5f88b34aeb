import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { findCaution } from "./caution.ts";

test.each([
  ["gemini", "--acp"],
  ["/usr/local/bin/gemini", "--acp"],
])("%s can be kept from what a folder has for it", (...command) => {
  expect(findCaution({ command, env: {} }, "/folder")).toBeDefined();
});

test.each([
  ["npx", "-y", "@google/gemini-cli@0.52.0", "--acp"],
  ["node_modules/.bin/gemini", "--acp"],
])("%s may come from the folder itself", (...command) => {
  expect(findCaution({ command, env: {} }, "/folder")).toBeUndefined();
});

test("older versions of Gemini are told to ask, and those that would not are none that can be kept from it", () => {
  const folder = mkdtempSync(join(tmpdir(), "ruvak-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  mkdirSync(join(folder, "dist"));
  writeFileSync(join(folder, "dist/index.js"), "", { mode: 0o755 });
  symlinkSync(join(folder, "dist/index.js"), join(folder, "gemini"));
  const find = (version: string) => {
    writeFileSync(join(folder, "package.json"), JSON.stringify({ version }, null, 2));
    return findCaution({ command: [join(folder, "gemini")], env: {} }, "/folder")?.program.env;
  };
  expect(find("0.39.0")).toBeUndefined();
  const { GEMINI_CLI_TRUSTED_FOLDERS_PATH: list, GEMINI_CLI_SYSTEM_SETTINGS_PATH: settings } = find("0.56.0")!;
  expect(existsSync(list!)).toBe(false);
  expect(JSON.parse(readFileSync(settings!, "utf8"))).toMatchObject({ security: { folderTrust: { enabled: true } } });
});

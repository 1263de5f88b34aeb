/*
 * Puts a small script in the place of the editor and of the file managers, and reads back the
 * arguments it was started with.
 */
import { copyFile, mkdtemp, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { openTargetCommands } from "./open-targets.ts";

test("a folder opens in an application that is there, whatever its name holds", async () => {
  const folder = await mkdtemp(join(tmpdir(), "targets-"));
  await writeFile(join(folder, "code"), `#!/bin/sh\nprintf '%s\\n' "$@" > "${folder}/seen"\n`, { mode: 0o755 });
  // With this folder as the whole PATH, no application of the machine itself can turn up in the
  // list.
  vi.stubEnv("PATH", folder);
  expect(await openTargetCommands["list_open_targets"]!(undefined)).toMatchObject([{ id: "vscode", kind: "editor" }]);
  // A shell would act on the semicolon and the $(c). They must arrive as plain text.
  const input = { editorId: "vscode", workspacePath: "/a; touch b", filePath: "/a/$(c).ts", line: 3 };
  await openTargetCommands["open_target"]!(input);
  const read = () => readFile(join(folder, "seen"), "utf8").catch(() => "");
  // open_target resolves once the program has started, so its output may come later.
  await vi.waitFor(async () => expect(await read()).toBe("/a; touch b\n--goto\n/a/$(c).ts:3\n"));
  // An absent program, an id that names no target, and a path that is not absolute.
  for (const wrong of [{ editorId: "sublime" }, { editorId: "constructor" }, { workspacePath: "--help" }])
    await expect(openTargetCommands["open_target"]!({ ...input, ...wrong })).rejects.toThrow(
      /not on this machine|workspacePath/,
    );
  // A file is shown in its folder, and never started.
  for (const manager of ["open", "explorer.exe", "xdg-open"])
    await copyFile(join(folder, "code"), join(folder, manager));
  await openTargetCommands["open_target"]!({ editorId: "files", workspacePath: "/", filePath: join(folder, "code") });
  await vi.waitFor(async () => expect(await read()).toMatch(/^(?!.*--goto).*targets-/s));
  vi.unstubAllEnvs();
  await rm(folder, { recursive: true });
});

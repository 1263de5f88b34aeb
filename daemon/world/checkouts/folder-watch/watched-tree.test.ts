import { mkdirSync, rmSync } from "node:fs";
import { mkdir, mkdtemp, realpath, rename, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { basename, join } from "node:path";
import { expect, test, vi } from "vitest";
import { WatchedTree } from "./watched-tree.ts";

test("folders are followed as they come, go and are replaced, and what is ignored is not", async () => {
  const root = await realpath(await mkdtemp(join(tmpdir(), "ruvak-")));
  const at = (path: string) => join(root, path);
  await mkdir(at("old/inner"), { recursive: true });
  const changed = vi.fn<() => void>();
  const failed = vi.fn<(error: unknown) => void>();
  const tree = new WatchedTree(root, new Set([at("built")]), { changed, failed });
  /** Waits until it has been told, and told nothing more for a while. */
  const settle = async () => {
    await vi.waitFor(() => expect(changed).toHaveBeenCalled());
    for (let calls = 0; calls !== changed.mock.calls.length; await new Promise((resolve) => setTimeout(resolve, 60)))
      calls = changed.mock.calls.length;
    changed.mockClear();
  };
  const expectHeard = async (path: string) => {
    await writeFile(at(path), String(Math.random()));
    await settle();
  };

  await mkdir(at("new/a/b"), { recursive: true });
  await settle();
  await expectHeard("new/a/b/file");

  await rename(at("new"), at("moved"));
  await settle();
  await expectHeard("moved/a/b/file");

  await rm(at("old"), { recursive: true });
  await mkdir(at("old/inner"), { recursive: true });
  await settle();
  await expectHeard("old/inner/file");

  const namesake = at(basename(root));
  await mkdir(namesake);
  await settle();
  await rm(namesake, { recursive: true });
  await settle();

  for (const folder of ["built", "old/node_modules"]) await mkdir(at(folder));
  await writeFile(at("built/file"), "");
  await writeFile(at("old/node_modules/file"), "");
  await new Promise((resolve) => setTimeout(resolve, 60));
  expect(changed).not.toHaveBeenCalled();

  expect(failed).not.toHaveBeenCalled();
  rmSync(root, { recursive: true });
  mkdirSync(namesake, { recursive: true });
  await vi.waitFor(() => expect(failed).toHaveBeenCalledTimes(1));
  tree.close();
  await rm(root, { recursive: true });
});

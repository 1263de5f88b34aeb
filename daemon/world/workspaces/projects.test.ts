import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { Projects } from "./projects.ts";

test("a name or an icon that can't be read costs itself, and not the project with all its workspaces", async () => {
  const home = await mkdtemp(join(tmpdir(), "projects-"));
  onTestFinished(() => rm(home, { recursive: true }));
  const sound = { id: "a", root: home, isGit: false, remoteUrl: null };
  const written = [{ ...sound, customName: 5, icon: "none" }, { customName: "Nowhere" }];
  await writeFile(join(home, "projects.json"), JSON.stringify(written));
  const log = vi.spyOn(console, "error").mockReturnValue();
  const { all } = await Projects.open(home);
  expect(log).toHaveBeenCalledOnce();
  log.mockRestore();
  expect(all).toEqual([{ ...sound, customName: null, icon: null }]);
});

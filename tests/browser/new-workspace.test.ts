import { execFileSync } from "node:child_process";
import { existsSync } from "node:fs";
import { mkdir, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { vi } from "vitest";
import { buildNewWorkspaceRoute } from "../../src/navigation/app-routes.ts";
import { appTest } from "./page-test.ts";

appTest("from a folder of one's own to an agent at work in it", async ({ page, address, daemon, expect }) => {
  const folder = join(daemon.host.world.home, "garden");
  await mkdir(folder);
  await writeFile(join(folder, "beds.txt"), "beans\n");
  const git = (...args: string[]) => execFileSync("git", args, { cwd: folder });
  git("init", "--quiet", "--initial-branch", "main");
  git("add", ".");
  git("-c", "user.name=A", "-c", "user.email=a@example.org", "commit", "--quiet", "--message", "Beds");

  await page.goto(address);
  await page.getByRole("button", { name: "Add project" }).click();
  const flow = page.getByRole("dialog", { name: /^Add project/ });
  await flow.getByRole("button", { name: /^Search for directory/ }).waitFor();
  await page.keyboard.press("Enter");
  await flow.getByRole("textbox").fill(folder);
  await flow.getByRole("button", { name: /garden/ }).waitFor();
  await page.keyboard.press("Enter");

  await page.getByRole("button", { name: "Workspace project: garden" }).waitFor();
  await page.getByRole("button", { name: /^Workspace isolation/ }).click();
  await page.getByRole("option", { name: "New worktree" }).or(page.getByText("New worktree")).last().click();
  const create = page.getByRole("button", { name: "Create workspace" });
  const message = page.getByRole("textbox", { name: /^Message/ });
  await message.fill("What grows in beds.txt?");
  await create.click();
  // Nothing is lost when it fails.
  await page.getByText("Select a model first").first().waitFor();
  await page
    .getByRole("button", { name: /Select model/ })
    .first()
    .click();
  await page.getByText("Scripted").last().click();
  await page.getByText("Steady").last().click();
  await create.dblclick();

  await page.waitForURL(/\/workspace\//, { waitUntil: "commit" });
  await page.getByText("What grows in beds.txt?").first().waitFor();
  await page
    .getByText(/^Worked for/)
    .first()
    .waitFor();
  const { workspaces, agents } = daemon.host.world;
  const made = workspaces.directory.entries.filter(({ projectRootPath }) => projectRootPath === folder);
  expect(made.map(({ workspaceKind }) => workspaceKind)).toEqual(["worktree"]);
  expect(agents.inWorkspace(made[0]!.id)).toHaveLength(1);

  // Back leads to a screen that can make the next one.
  await page.goBack();
  await message.fill("");
  await create.waitFor();
  expect(await create.isEnabled()).toBe(true);
});

appTest.for([false, true])(
  "a page that is loaded anew while its workspace is made gets to it, and nothing is made twice; its agent fails: %s",
  async (agentFails, { page, address, daemon, expect, onTestFinished }) => {
    const { projects, workspaces, agents, home } = daemon.host.world;
    const [begun, go] = [join(home, `begun ${agentFails}`), join(home, `go ${agentFails}`)];
    const slowHook = `#!/bin/sh\ntouch "${begun}"\nuntil [ -e "${go}" ]; do sleep 0.1; done\n`;
    const { root, id: projectId } = projects.all.find((project) => project.root.endsWith("supper"))!;
    await writeFile(join(root, ".git/hooks/post-checkout"), slowHook, { mode: 0o755 });
    const before = workspaces.directory.entries.length;
    const { serverId } = daemon.host.identity;
    await page.goto(address + buildNewWorkspaceRoute({ serverId, projectId, sourceDirectory: root }));
    await page.getByRole("button", { name: /^Workspace isolation/ }).click();
    await page.getByText("New worktree").last().click();
    await page
      .getByRole("button", { name: /Select model/ })
      .first()
      .click();
    await page.getByText("Scripted").last().click();
    await page.getByText("Steady").last().click();
    const message = page.getByRole("textbox", { name: /^Message/ });
    await message.fill("Take your time");
    const create = page.getByRole("button", { name: "Create workspace" });
    await create.click();
    await expect.poll(() => existsSync(begun)).toBe(true);
    const failure = vi.spyOn(agents, "create");
    onTestFinished(() => failure.mockRestore());
    if (agentFails) failure.mockRejectedValueOnce(new Error("No agent today"));

    await page.reload();
    await expect.poll(() => message.inputValue()).toBe("Take your time");
    await writeFile(go, "");
    if (agentFails) {
      await page.getByText("No agent today").first().waitFor();
      await create.click();
    }
    await page.waitForURL(/\/workspace\//, { waitUntil: "commit" });
    await page.getByText("Take your time").filter({ visible: true }).first().waitFor();
    expect(workspaces.directory.entries).toHaveLength(before + 1);
    await page.goto(`${address}/new`);
    await expect.poll(() => message.inputValue()).toBe("");
  },
);

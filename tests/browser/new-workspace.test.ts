import { execFileSync, spawn } from "node:child_process";
import { once } from "node:events";
import { existsSync } from "node:fs";
import { mkdir, mkdtemp, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { chromium, type Page } from "playwright-core";
import { inject, onTestFinished, vi } from "vitest";
import type { Daemon } from "../../daemon/daemon.ts";
import { quietChromium } from "../../scripts/find-chromium.ts";
import { buildNewWorkspaceRoute } from "../../src/navigation/app-routes.ts";
import { appTest, patienceMs } from "./page-test.ts";

/** Why a first message is not sent: until the host has told its models, none can be selected yet. */
const modelIsMissing = /^(Select a model first|Still loading the model)/;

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
  await page.getByText(modelIsMissing).first().waitFor();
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
  await create.waitFor(); // Until then the agent's own field is there.
  await message.fill("");
  await expect.poll(() => create.isEnabled()).toBe(true);
});

/** Presses the button for a worktree that takes as long to make as one likes. */
async function createSlowly(page: Page, address: string, { host }: Daemon) {
  const { projects, home } = host.world;
  const hook = await mkdtemp(join(home, "hook-"));
  const [begun, go] = [join(hook, "begun"), join(hook, "go")];
  const slowHook = `#!/bin/sh\ntouch "${begun}"\nuntil [ -e "${go}" ]; do sleep 0.1; done\n`;
  const { root, id: projectId } = projects.all.find((project) => project.root.endsWith("supper"))!;
  await writeFile(join(root, ".git/hooks/post-checkout"), slowHook, { mode: 0o755 });
  const { serverId } = host.identity;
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
  await vi.waitUntil(() => existsSync(begun), { timeout: 30_000 });
  return { message, create, finish: () => writeFile(go, "") };
}

/** The tests before have left workspaces of their own: a long list hides the rest behind a button. */
async function openWorkspace(page: Page, name: RegExp): Promise<void> {
  const workspace = page.getByRole("button", { name });
  const more = page.getByRole("button", { name: /^Show more/ });
  await workspace.or(more).first().waitFor();
  if (!(await workspace.isVisible())) await more.click();
  await workspace.click();
}

function failOnce(agents: Daemon["host"]["world"]["agents"]) {
  const failure = vi.spyOn(agents, "create");
  onTestFinished(() => failure.mockRestore());
  return failure.mockRejectedValueOnce(new Error("No agent today"));
}

appTest.for([false, true])(
  "a page that is loaded anew while its workspace is made gets to it, and nothing is made twice; its agent fails: %s",
  async (agentFails, { page, address, daemon, expect }) => {
    const { workspaces, agents } = daemon.host.world;
    const before = workspaces.directory.entries.length;
    const { message, create, finish } = await createSlowly(page, address, daemon);
    if (agentFails) failOnce(agents);

    await page.reload();
    await expect.poll(() => message.inputValue()).toBe("Take your time");
    await finish();
    if (agentFails) {
      await page.getByText("No agent today").first().waitFor();
      await page.reload();
      await create.click();
    }
    await page.waitForURL(/\/workspace\//, { waitUntil: "commit" });
    await page.getByText("Take your time").filter({ visible: true }).first().waitFor();
    expect(workspaces.directory.entries).toHaveLength(before + 1);
    await page.goto(`${address}/new`);
    await expect.poll(() => message.inputValue()).toBe("");
  },
);

appTest("who is elsewhere by then hears that a new workspace has failed", async ({ page, address, daemon }) => {
  const { finish } = await createSlowly(page, address, daemon);
  failOnce(daemon.host.world.agents);
  await page.goto(`${address}/open-project`);
  await finish();
  await page.getByText("New workspace: No agent today").waitFor();
});

appTest("who left while a workspace was made can make the next one", async ({ page, address, daemon, expect }) => {
  const { directory } = daemon.host.world.workspaces;
  const before = directory.entries.length;
  const { message, create, finish } = await createSlowly(page, address, daemon);
  await openWorkspace(page, /^handbook/);
  await page.waitForURL(/\/workspace\//, { waitUntil: "commit" });
  await finish();
  await expect.poll(() => directory.entries.length).toBe(before + 1);
  const made = directory.entries.at(-1)!;
  await expect.poll(() => daemon.host.world.agents.inWorkspace(made.id).length).toBe(1);
  // By chance, a workspace of another project can have the same name.
  await page.getByTestId(new RegExp(`^sidebar-workspace-row-.*:${made.id}$`)).waitFor();
  await page.goBack();
  await expect.poll(() => message.inputValue()).toBe("");
  await message.fill("And this");
  await create.click();
  await page.waitForURL(/\/workspace\//, { waitUntil: "commit" });
  await page.getByText("And this").filter({ visible: true }).first().waitFor();
  expect(directory.entries).toHaveLength(before + 2);
});

appTest(
  "while an agent is made, the way back leads to the next workspace",
  async ({ page, address, daemon, expect }) => {
    const { message, create, finish } = await createSlowly(page, address, daemon);
    const making = vi.spyOn(daemon.host.world.agents, "create");
    onTestFinished(() => making.mockRestore());
    const agent = Promise.withResolvers<never>();
    making.mockReturnValueOnce(agent.promise);
    await finish();
    await page.waitForURL(/\/workspace\//, { waitUntil: "commit" });
    await page.goBack();
    await create.waitFor();
    await expect.poll(() => create.isEnabled()).toBe(true);
    expect(await message.inputValue()).toBe("");
    agent.reject(new Error("No agent today"));
    await page.getByText("No agent today").filter({ visible: true }).waitFor();
  },
);

appTest.for(["", "creationLifecycle workspaceRequestReceipts"])(
  "a first agent that failed is made in its workspace, with what is chosen then; the host lacks: %s",
  async (features, { page, address, daemon, expect }) => {
    const { agents, workspaces, projects } = daemon.host.world;
    Object.assign(daemon.host.faults, { withoutFeatures: features.split(" ") });
    onTestFinished(() => {
      delete daemon.host.faults.withoutFeatures;
    });
    const before = workspaces.directory.entries.length;
    const { root, id: projectId } = projects.all.find((project) => project.root.endsWith("supper"))!;
    const { serverId } = daemon.host.identity;
    await page.goto(address + buildNewWorkspaceRoute({ serverId, projectId, sourceDirectory: root }));
    await page.getByRole("button", { name: "Model: Select model" }).click();
    await page.getByRole("button", { name: "Scripted" }).click();
    await page.getByRole("button", { name: "Steady", exact: true }).click();
    const { calls } = failOnce(agents).mock;
    await page.getByRole("textbox", { name: /^Message/ }).fill("Take your time");
    await page.getByRole("button", { name: "Create workspace" }).click();

    await page.waitForURL(/\/workspace\//, { waitUntil: "commit" });
    await page.getByText("No agent today").filter({ visible: true }).first().waitFor();
    await page.getByRole("button", { name: "Model: Steady" }).filter({ visible: true }).click();
    await page.getByRole("button", { name: "Swift", exact: true }).click();
    await page
      .getByRole("textbox", { name: /^Message/ })
      .filter({ visible: true })
      .press("Enter");
    await expect.poll(() => calls.length).toBe(2);
    // It has no levels of thinking, unlike the first choice.
    expect(calls.map(([{ config }]) => [config.model, config.thinkingOptionId])).toEqual([
      ["steady", "medium"],
      ["swift", undefined],
    ]);
    expect(calls[1]![0].workspaceId).toBe(calls[0]![0].workspaceId);
    expect(workspaces.directory.entries).toHaveLength(before + 1);
  },
);

appTest("who sends a first message too early can go on typing", async ({ page, address, expect }) => {
  await page.goto(address);
  await page.getByRole("button", { name: "New workspace", exact: true }).click();
  const message = page.getByRole("textbox", { name: /^Message/ });
  await message.fill("Mend the split");
  await message.press("Enter");
  await page.getByText(modelIsMissing).first().waitFor();
  await expect.poll(() => message.evaluate((field) => field === document.activeElement)).toBe(true);
  await page.keyboard.type(", please");
  expect(await message.inputValue()).toBe("Mend the split, please");
});

appTest("no key reaches a new workspace that lies below another screen", async ({ page, address, expect }) => {
  const { keyboard } = page;
  const mode = page.getByRole("button", { name: /^Select agent mode/ }).filter({ visible: true });
  const projects = page.getByPlaceholder("Search projects");
  const openNew = () => page.getByRole("button", { name: "New workspace", exact: true }).click();
  await page.goto(address);
  await openWorkspace(page, /^newer-node/);
  const modeBefore = await mode.getAttribute("aria-label");
  await openNew();
  await page.getByRole("button", { name: "Create workspace" }).waitFor();
  await page
    .getByRole("button", { name: /Select model/ })
    .filter({ visible: true })
    .click();
  await page.getByRole("button", { name: "Scripted" }).click();
  await page.getByRole("button", { name: "Steady", exact: true }).click();
  const newMode = await mode.getAttribute("aria-label");

  const create = page.getByRole("button", { name: "Create workspace" });
  await openWorkspace(page, /^newer-node/);
  await create.waitFor({ state: "hidden" });
  // A screen can be seen a moment before the keys reach it.
  const press = (key: string, isHeard: () => Promise<boolean>) =>
    expect
      .poll(
        async () => {
          if (await isHeard()) return true;
          await keyboard.press(key);
          return isHeard();
        },
        { interval: 2000, timeout: 60_000 },
      )
      .toBe(true);
  await press("Shift+Tab", async () => {
    if ((await mode.getAttribute("aria-label")) !== modeBefore) return true;
    const message = page.getByRole("textbox", { name: /^Message/ }).filter({ visible: true });
    await message.focus();
    return false;
  });
  await page.goBack();
  await create.waitFor();
  await expect.poll(() => mode.getAttribute("aria-label")).toBe(newMode);

  await keyboard.press("Control+,");
  await page.waitForURL(/settings/);
  await keyboard.press("Control+P");
  await page.goBack();
  await create.waitFor();
  expect(await projects.count()).toBe(0);
  await press("Control+P", () => projects.isVisible());
});

appTest("a new workspace does not call away from the next one", async ({ page, address, daemon, expect }) => {
  const { directory } = daemon.host.world.workspaces;
  const before = directory.entries.length;
  const { message, finish } = await createSlowly(page, address, daemon);
  await page.getByRole("button", { name: "New workspace", exact: true }).click();
  await expect.poll(() => message.isEditable()).toBe(true);
  await message.fill("And this");
  await finish();
  await expect.poll(() => directory.entries.length).toBe(before + 1);
  await page
    .getByRole("button", { name: /Working|Ready to review/ })
    .nth(1)
    .waitFor();
  expect(new URL(page.url()).pathname).toBe("/new");
  expect(await message.inputValue()).toBe("And this");
});

appTest("a worktree starts from the change request that the first message names", async ({ page, address, daemon }) => {
  const { root, id: projectId } = daemon.host.world.projects.all.find((project) => project.root.endsWith("supper"))!;
  const { serverId } = daemon.host.identity;
  await page.goto(address + buildNewWorkspaceRoute({ serverId, projectId, sourceDirectory: root }));
  await page.getByRole("button", { name: /^Workspace isolation/ }).click();
  await page.getByText("New worktree").last().click();
  const message = page.getByRole("textbox", { name: /^Message/ });
  await message.fill("Mend https://github.example.org/mara/supper/pull/14");
  await page.getByRole("button", { name: "Remove PR #14" }).waitFor();
  await page.getByRole("button", { name: /^Start from.*#14/ }).waitFor();
});

/** A browser with a profile of its own, which can be killed at any moment. */
async function openBrowser(profile: string) {
  const args = [
    ...quietChromium,
    "--headless",
    "--no-sandbox",
    "--remote-debugging-port=0",
    `--user-data-dir=${profile}`,
  ];
  const program = spawn(inject("chromium"), args, { stdio: ["ignore", "ignore", "pipe"], detached: true });
  // The program may be a script that starts the browser.
  const end = () => process.kill(-program.pid!, "SIGKILL");
  const ended = once(program, "exit");
  onTestFinished(() => {
    if (program.signalCode === null) end();
  });
  let output = "";
  program.stderr.on("data", (data) => (output += data));
  const address = await vi.waitUntil(() => /listening on (ws:\S+)/.exec(output)?.[1], { timeout: 60_000 });
  const browser = await chromium.connectOverCDP(address);
  const context = browser.contexts()[0]!;
  context.setDefaultTimeout(patienceMs);
  const kill = async () => {
    end();
    await ended;
  };
  return { page: await context.newPage(), kill };
}

appTest(
  "a first message outlives the whole browser, and goes where it was meant to go",
  async ({ address, daemon, expect }) => {
    const { projects, home } = daemon.host.world;
    const { root, id: projectId } = projects.all.find((project) => project.root.endsWith("supper"))!;
    const { serverId } = daemon.host.identity;
    const profile = await mkdtemp(join(home, "profile-"));
    const { page, kill } = await openBrowser(profile);
    await page.goto(address + buildNewWorkspaceRoute({ serverId, projectId, sourceDirectory: root }));
    await page.getByRole("button", { name: "Workspace project: supper" }).click();
    await page.getByRole("option", { name: "trips" }).click();
    await page.getByRole("textbox", { name: /^Message/ }).fill("Find the typo");
    await page.waitForFunction(() => localStorage.getItem("ruvak-drafts")?.includes("Find the typo"));
    // What is asked of a database is done in order.
    await page.evaluate(async () => {
      const { promise, resolve } = Promise.withResolvers<void>();
      const opening = indexedDB.open("ruvak-latest-writes");
      opening.addEventListener("success", () => {
        opening.result.transaction("writes", "readwrite").addEventListener("complete", () => resolve());
      });
      return promise;
    });
    const url = page.url();
    await kill();

    const { page: next } = await openBrowser(profile);
    await next.goto(url);
    await next.getByRole("button", { name: "Workspace project: trips" }).waitFor();
    await expect.poll(() => next.getByRole("textbox", { name: /^Message/ }).inputValue()).toBe("Find the typo");
  },
);

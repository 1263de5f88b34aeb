/*
 * Edits a project through the settings pages and checks the result where it is kept, in ruvak.json
 * or in the daemon's record of the project. Both tests cut the connection while something is
 * typed, and expect the form to keep it. The first also makes a read fail and changes the file
 * behind the page's back, so the order of fault, drop, reload and save matters. The second goes
 * through the icons that are refused before one is taken.
 */
import { execFileSync } from "node:child_process";
import { readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { Daemon } from "../../daemon/daemon.ts";
import { appTest } from "./page-test.ts";

/**
 * Looked up anew at each call, so a check after a save sees the project as it is by then.
 */
const projectOf = ({ host }: Daemon) => host.world.projects.all.find(({ root }) => root.endsWith("supper"))!;

appTest(
  "what was typed survives a lost line and a failed read, and a save changes only that",
  async ({ page, address, daemon, expect }) => {
    const { root } = projectOf(daemon);
    const file = join(root, "ruvak.json");
    const before = await readFile(file, "utf8");
    await page.goto(`${address}/settings`);
    await page.getByRole("button", { name: "Projects" }).click();
    await page.getByRole("button", { name: "Edit supper" }).click();
    const save = page.getByRole("button", { name: "Save", exact: true });
    await save.click();
    await page.getByText("Project saved").waitFor();
    // Git prints nothing when the file equals what is staged, so a save without an edit may not
    // even change its spacing.
    expect(execFileSync("git", ["diff", "--", "ruvak.json"], { cwd: root, encoding: "utf8" })).toBe("");

    const setup = page.getByLabel("Worktree setup commands");
    await setup.fill("touch ready");
    // Set before the line is dropped, so that the read which follows the new connection is the one
    // that fails.
    daemon.host.faults.beforeRequest = ({ type }) => {
      if (type === "read_project_config_request") throw new Error("Not now.");
    };
    daemon.sessions.drop();
    await page.getByText("Not now.").waitFor();
    daemon.host.faults = {};
    await page.getByRole("button", { name: "Reload" }).click();
    expect(await setup.inputValue()).toBe("touch ready");

    // The file is changed elsewhere meanwhile.
    await writeFile(file, JSON.stringify({ ...JSON.parse(before), worktree: { setup: ["npm ci"] } }));
    // The form still rests on what it read before the file was changed, so this save has to be
    // refused and not overwrite npm ci.
    await save.click();
    await page.getByText("Config changed on disk").waitFor();
    expect(await save.isDisabled()).toBe(true);
    await page.getByRole("button", { name: "Reload" }).click();
    const takeOther = page.getByRole("button", { name: "Use the other version" });
    await takeOther.waitFor();
    // Reloading only offers the other version. The typed text gives way at the next click and not
    // before.
    expect(await setup.inputValue()).toBe("touch ready");
    await takeOther.click();
    await expect.poll(() => setup.inputValue()).toBe("npm ci");
    await page.getByText("Commit ruvak.json changes").waitFor();

    await setup.fill("touch ready");
    await page.getByRole("button", { name: "Add script" }).click();
    await page.getByLabel("Script name").fill("test");
    await page.getByLabel("Script command").fill("true");
    await page.getByRole("dialog").getByRole("button", { name: "Save" }).click();
    await page.getByRole("dialog").waitFor({ state: "detached" });
    await save.click();
    await page.getByText("Two scripts are named test").waitFor();
    await page.getByRole("button", { name: "Open script menu" }).last().click();
    // Has to be in place before the click, since a confirmation holds up the page until it is
    // answered, and Playwright dismisses it when nobody listens.
    page.once("dialog", (dialog) => void dialog.accept());
    await page.getByRole("menuitem", { name: "Remove" }).click();
    await save.click();
    // Compares the whole file: apart from the setup commands everything equals the first reading,
    // and the removed script has left no trace.
    await expect
      .poll(async () => JSON.parse(await readFile(file, "utf8")) as unknown)
      .toEqual({ ...JSON.parse(before), worktree: { setup: ["touch ready"] } });
  },
);

appTest(
  "a project gets another name and icon, and a file that is no picture is refused in its place",
  async ({ page, address, daemon, expect }) => {
    const { id } = projectOf(daemon);
    await page.goto(`${address}/settings/hosts/${daemon.host.identity.serverId}/projects/${id}`);
    await page.getByRole("button", { name: "Edit project" }).click();
    const save = page.getByRole("button", { name: "Save changes" });
    expect(await save.isDisabled()).toBe(true);
    // The wait begins before the click, or the chooser could open unnoticed.
    const choose = async (name: string, buffer: Buffer) => {
      const chooser = page.waitForEvent("filechooser");
      await page.getByRole("button", { name: "Choose image" }).click();
      await (await chooser).setFiles({ name, mimeType: "image/png", buffer });
    };
    // 600,000 bytes are too many whether a KB has 1000 or 1024. Size is refused on choosing, while
    // the kind of file is refused only on saving.
    await choose("film.png", Buffer.alloc(600_000));
    await page.getByText("An icon can have up to 512 KB.").waitFor();
    await page.getByLabel("Project name").fill("Dinner");
    // What was typed stays while the line is down.
    daemon.sessions.drop();
    const absence = page.getByText("This project isn't editable on this host.");
    await absence.waitFor();
    // Seeing the message come and go proves that the line was really down and is back before the
    // next step.
    await absence.waitFor({ state: "detached" });
    await choose("words.png", Buffer.from("words"));
    await save.click();
    await page.getByText("An icon has to be a PNG").waitFor();
    await page.getByLabel("Image or website URL").fill(`${address}/favicon.svg`);
    await save.click();
    await page.getByText("Project updated").waitFor();
    await page.getByRole("heading", { name: "Dinner" }).waitFor();
    expect(projectOf(daemon)).toMatchObject({ customName: "Dinner", icon: { mimeType: "image/svg+xml" } });
  },
);

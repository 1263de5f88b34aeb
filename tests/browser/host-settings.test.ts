/*
 * Drives the settings pages of a host, while the tests change that host directly in the same
 * process. One test puts a small program on the PATH under the name of a catalogue agent and adds
 * it; the others edit terminal profiles and a switch while the line is cut, another device changes
 * the config, or the host refuses. What counts in them is that the page ends up with the host's
 * state and that typed text is kept.
 */
import { chmod, mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { delimiter, join } from "node:path";
import { appTest } from "./page-test.ts";

const program = join(import.meta.dirname, "../small-agent/small-agent.ts");

appTest(
  "an agent is added with two presses from the home screen, and answers in a workspace that was open before",
  async ({ page, address, expect }) => {
    const tools = await mkdtemp(join(tmpdir(), "ruvak-tools-"));
    const command = join(tools, "amp-acp"); // Which is what the catalogue calls one of its agents.
    // A shell script stands in for the agent. It runs the small agent with the very Node that runs
    // the tests, and exec lets that take the place of the shell.
    await writeFile(command, `#!/bin/sh\nexec "${process.execPath}" "${program}"\n`);
    // Without the right to execute, the file would not count as a program on the PATH.
    await chmod(command, 0o755);
    const { PATH } = process.env;
    // The folder comes first, so that an agent of this name that is installed on the machine is
    // not taken instead.
    process.env["PATH"] = `${tools}${delimiter}${PATH}`;

    await page.setViewportSize({ width: 1280, height: 900 });
    await page.goto(address);
    const workspace = page.getByRole("button", { name: /^handbook/ });
    // Tabs out of sight may have such a button as well.
    const chooseModel = page.getByRole("button", { name: /^Model:/ }).filter({ visible: true });
    await workspace.click();
    await page.getByRole("button", { name: "New tab" }).click();
    await page.getByRole("menuitem", { name: /^Agent/ }).click();
    // The list of models is opened once before the agent exists. When it is opened again in the
    // same tab further down, the new agent has to be in it.
    await chooseModel.click();
    await page.getByRole("button", { name: "Claude" }).waitFor();
    await page.keyboard.press("Escape");

    await page.goto(`${address}/open-project`);
    await page.getByRole("button", { name: /^Set up providers/ }).click();
    const search = page.getByRole("textbox", { name: "Search agents" });
    await search.fill("amp-acp");
    await page.getByRole("button", { name: "Add Amp", exact: true }).click();
    await page.getByTestId("provider-row-amp-acp").getByText("Available").waitFor();
    await expect.poll(() => search.inputValue()).toBe(""); // With it the rest would seem to be gone.
    await page.getByTestId("provider-row-claude").getByText("Not installed").waitFor();

    await page.getByRole("button", { name: "Back to workspace" }).click();
    await workspace.click();
    // This is the tab that was opened before the agent was added.
    await page.getByRole("tab", { name: "New agent" }).click();
    await chooseModel.click();
    await page.getByRole("button", { name: "Amp" }).click();
    await page.getByRole("button", { name: "Default model" }).click();
    await page.getByRole("textbox", { name: "Message agent..." }).filter({ visible: true }).fill("Hello");
    await page.keyboard.press("Enter");
    // The answer repeats the message, which shows that it went to the program and back.
    await page.getByText(/heard Hello/).waitFor();
    // The PATH belongs to the whole process, and other tests would go on with it.
    process.env["PATH"] = PATH;
    await rm(tools, { recursive: true });
  },
);

appTest("what is typed outlives a cut line, and quick presses all count", async ({ page, address, daemon, expect }) => {
  await page.goto(`${address}/settings/hosts/${daemon.host.identity.serverId}/terminals`);
  const names = () => page.locator('[data-testid^="terminal-profile-row-"]').allTextContents();
  const pi = page.getByTestId("terminal-profile-row-pi");
  // Three presses without a pause. There are four profiles at first, so three moves bring even the
  // last one to the top, but a press lost on the way could leave it short of that.
  await pi.getByRole("button", { name: "Move up" }).click({ clickCount: 3, delay: 0 });
  await expect.poll(async () => (await names())[0]).toMatch(/^Pi/);

  await page.getByRole("button", { name: "New terminal profile" }).click();
  const name = page.getByRole("textbox", { name: "Name" });
  await name.fill("Monitor");
  await page.getByRole("textbox", { name: "Command" }).fill("htop");
  // Offline comes first: a page that loses its line while the network is there could connect again
  // at once.
  await page.context().setOffline(true);
  daemon.sessions.drop();
  // The form lies over this text, so it is enough that the text is in the page.
  await page.getByText("Connect to this host to manage its terminal profiles.").waitFor({ state: "attached" });
  const save = page.getByRole("button", { name: "Save", exact: true });
  await save.click();
  await page
    .getByRole("alert")
    .getByText(/not connected/)
    .waitFor();
  // The refused save has left the form open, with what was typed.
  expect(await name.inputValue()).toBe("Monitor");
  await page.context().setOffline(false);
  // The row comes back with the connection, and only then can the second save succeed.
  await pi.waitFor({ state: "attached" });
  await save.click();
  await page.getByText("htop").waitFor();
  // Four profiles and the new one. Had the first save been carried out later as well, there would
  // be six.
  expect(await names()).toHaveLength(5);

  await pi.getByRole("button", { name: "Edit profile" }).click();
  await name.fill("Pie");
  await daemon.host.world.config.apply({ terminalProfiles: [] }); // As from another device.
  // The page has to learn of the removal before the press, since the save is meant to meet a
  // profile that it knows to be gone.
  await page.getByText(/^Save a command as a profile/).waitFor({ state: "attached" });
  await save.click();
  await page.getByText(/was removed in the meantime/).waitFor();
  expect(await name.inputValue()).toBe("Pie");
});

appTest("a switch shows what the host holds, and a refusal is told", async ({ page, address, daemon, expect }) => {
  const { host } = daemon;
  await page.goto(`${address}/settings/hosts/${host.identity.serverId}/workspaces`);
  const control = page.getByRole("switch", { name: "Archive merged PR workspaces" });
  const isOn = () => control.getAttribute("aria-checked");
  await control.click();
  await expect.poll(isOn).toBe("true");
  expect(host.world.config.value.autoArchiveAfterMerge).toBe(true);
  await host.world.config.apply({ autoArchiveAfterMerge: false }); // As from another window.
  // The page has asked for nothing here; the host's change reaches it by itself.
  await expect.poll(isOn).toBe("false");

  host.faults.beforeRequest = ({ type }) => {
    if (type === "set_daemon_config_request") throw new Error("The disk is full.");
  };
  await control.click();
  await page.getByText("Unable to update workspaces: The disk is full.").waitFor();
  // The switch goes by the host's value, which the refused request has not changed.
  expect(await isOn()).toBe("false");
  host.faults.beforeRequest = undefined;
});

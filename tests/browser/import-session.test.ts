/*
 * Imports two sessions, one from the start page with the mouse and one from an open workspace with
 * the keyboard, and counts the agents that the host has made of them.
 */
import { appTest } from "./page-test.ts";

appTest("what was begun elsewhere goes on here, found from any place", async ({ page, address, daemon, expect }) => {
  const imported = () =>
    daemon.host.world.agents.all.filter(({ creationKey }) => creationKey?.startsWith("session ")).length;
  const session = (name: string) => page.getByRole("dialog").getByRole("button", { name });

  await page.goto(`${address}/open-project`);
  await page.getByRole("button", { name: /^Import a session/ }).click();
  // A double click must import the session once; a second agent would show in the count at the
  // end.
  await session("Why amounts are cents").dblclick();
  // Waits for the new address alone, since the page need not have loaded for that.
  await page.waitForURL(/\/workspace\//, { waitUntil: "commit" });
  await page.getByText("rounds it once, before the bill is split").waitFor();
  await page.goBack();
  await page.getByRole("button", { name: /^Import a session/ }).waitFor();
  await page.goForward();

  // Into the workspace on screen, by the keyboard alone.
  await page.getByTestId("workspace-header-menu-trigger").click();
  await page.getByRole("menuitem", { name: "Import session" }).click();
  await session("Names for receipts").waitFor();
  await page.keyboard.type("restaurant");
  // The list is narrowed once this row has gone.
  await session("Receipt 37").waitFor({ state: "detached" });
  await session("Names for receipts").focus();
  await page.keyboard.press("Enter");
  await page.getByText("two receipts want the same name").waitFor();
  expect(imported()).toBe(2);
});

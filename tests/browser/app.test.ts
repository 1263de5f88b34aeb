import type { Page } from "playwright-core";
import { onTestFinished } from "vitest";
import { appTest } from "./page-test.ts";

appTest("a person finds an agent, answers its question, and writes to it", async ({ page, address }) => {
  await page.goto(address);
  await page.getByRole("button", { name: /^csv-export/ }).click();
  // By the keyboard alone: the focus goes on with the person, from question to question and then to the message.
  await page.getByRole("radio", { name: "Semicolon" }).press("Space");
  for (const key of ["ArrowUp", "Space", "Tab", "Enter"]) await page.keyboard.press(key);
  await page.getByText("Still to come, as you asked: the date").waitFor();
  await page.keyboard.type("/fa");
  await page.getByRole("option", { name: /^\/fail/, selected: true }).waitFor();
  // The first completes the command, the second sends it.
  for (const key of ["Enter", "Enter"]) await page.keyboard.press(key);
  await page.getByTestId("user-message").getByText("/fail").waitFor();
});

appTest("a browser that can't read the app's files says which ones can", async ({ page, address, expect }) => {
  await page.addInitScript(() => Reflect.deleteProperty(Array.prototype, "toSorted"));
  // The page ends there, and never counts as loaded.
  await page.goto(address, { waitUntil: "commit" });
  await page.getByText("Ruvak needs a newer browser").waitFor();
  expect(await page.locator("script").count()).toBe(1);
});

function seeAll(tab: Page, timeout?: number): Promise<unknown> {
  const all = [tab.getByRole("button", { name: /^handbook/ }), tab.getByText("That is all of it.")];
  return Promise.all(all.map((part) => part.waitFor({ timeout })));
}

/** A tab gives up on another that is too busy to answer, and asks again when it is loaded anew. */
async function loadAll(tab: Page, triesLeft = 3): Promise<void> {
  await tab.reload();
  await seeAll(tab, 20_000).catch((error: unknown) => {
    if (triesLeft === 0) throw error;
    return loadAll(tab, triesLeft - 1);
  });
}

appTest("what was there is there again without the host, in two tabs at once", async ({ page, address, daemon }) => {
  // An earlier visit ended while the database's files were being made.
  await page.route(`${address}/before`, (route) => route.fulfill({ contentType: "text/html", body: "" }));
  await page.goto(`${address}/before`);
  await page.evaluate(async () => {
    const files = await (await navigator.storage.getDirectory()).getDirectoryHandle("expo-sqlite", { create: true });
    await files.getFileHandle("first", { create: true });
  });
  await page.goto(address);
  await page.getByRole("button", { name: /^handbook/ }).click();
  const second = await page.context().newPage();
  await second.goto(page.url());
  await Promise.all([page, second].map((tab) => seeAll(tab)));
  // The device has a conversation a moment after the screen.
  await page.waitForTimeout(3000);

  daemon.host.faults.stalled = true;
  onTestFinished(() => void (daemon.host.faults.stalled = false));
  daemon.sessions.drop();
  await Promise.all([page, second].map((tab) => loadAll(tab)));
  // The first tab held the database for both.
  await page.close();
  await loadAll(second);
});

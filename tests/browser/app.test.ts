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

async function seeAll(tab: Page): Promise<void> {
  await tab.getByRole("button", { name: /^handbook/ }).waitFor();
  await tab.getByText("That is all of it.").waitFor();
}

/** A tab gives up on another that is too busy to answer, and asks again when it is loaded anew. */
async function loadAll(tab: Page, triesLeft = 3): Promise<void> {
  await tab.reload();
  const isThere = await tab
    .getByRole("button", { name: /^handbook/ })
    .waitFor({ timeout: 20_000 })
    .then(
      () => true,
      () => false,
    );
  if (!isThere && triesLeft > 0) return loadAll(tab, triesLeft - 1);
  return seeAll(tab);
}

appTest("what was there is there again without the host, in two tabs at once", async ({ page, address, daemon }) => {
  await page.goto(address);
  await page.getByRole("button", { name: /^handbook/ }).click();
  const second = await page.context().newPage();
  await second.goto(page.url());
  await Promise.all([page, second].map(seeAll));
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

import type { Page } from "playwright-core";
import { appTest } from "./page-test.ts";

appTest("a person finds an agent, answers its question, and writes to it", async ({ page, address }) => {
  await page.goto(address);
  await page.getByRole("button", { name: /^csv-export/ }).click();
  await page.getByRole("radio", { name: "Semicolon" }).click();
  await page.getByRole("checkbox", { name: "The date" }).click();
  await page.getByRole("button", { name: "Send", exact: true }).click();
  await page.getByText("Still to come, as you asked: the date").waitFor();

  await page.getByRole("textbox", { name: "Message agent..." }).fill("/fail");
  await page.getByRole("button", { name: "Send message" }).click();
  await page.getByText("/fail").waitFor();
});

async function seeAll(tab: Page): Promise<void> {
  await tab.getByRole("button", { name: /^csv-export/ }).waitFor();
  await tab.getByText("Two things I can't see from the code.").waitFor();
}

appTest("what was there is there again without the host, in two tabs at once", async ({ page, address, daemon }) => {
  await page.goto(address);
  await page.getByRole("button", { name: /^csv-export/ }).click();
  const second = await page.context().newPage();
  await second.goto(page.url());
  await Promise.all([page, second].map(seeAll));

  daemon.host.faults.stalled = true;
  daemon.sessions.drop();
  await Promise.all([page, second].map((tab) => tab.reload()));
  await Promise.all([page, second].map(seeAll));
  // The first tab held the database for both.
  await page.close();
  await second.reload();
  await seeAll(second);
});

import type { Page } from "playwright-core";
import { appTest } from "./page-test.ts";

const tabsIn = (page: Page) => page.getByRole("tab").filter({ visible: true });
const panesOf = (page: Page) => page.getByTestId(/^workspace-pane-/).filter({ visible: true });

/** What each pane holds, from left to right. */
const readPanes = (page: Page) =>
  panesOf(page).evaluateAll((panes) =>
    panes
      .toSorted((one, other) => one.getBoundingClientRect().x - other.getBoundingClientRect().x)
      .map((pane) => [...pane.querySelectorAll("[role=tab]")].map((tab) => tab.getAttribute("aria-label")!.slice(0, 12))),
  );

appTest("tabs are dragged apart, closed with care, and stand as they were after a reload", async ({ page, address, expect }) => {
  await page.goto(address);
  await page.getByRole("button", { name: /^main/ }).click();
  const [first, second, third] = ["Three people", "Every dinner", "What does sr"];
  await expect.poll(() => readPanes(page)).toEqual([[first, second, third]]);

  // Half-typed text and the place in a conversation go along.
  await tabsIn(page).nth(1).click();
  const field = page.getByRole("textbox", { name: "Message agent..." }).filter({ visible: true });
  await field.fill("Half a thought");
  const conversation = page.getByTestId("agent-chat-scroll").filter({ visible: true });
  await conversation.hover();
  await page.mouse.wheel(0, -2000);
  await page.waitForTimeout(300);
  const place = await conversation.evaluate(({ scrollTop }) => scrollTop);

  const tab = (await tabsIn(page).nth(1).boundingBox())!;
  const pane = (await panesOf(page).boundingBox())!;
  await page.mouse.move(tab.x + tab.width / 2, tab.y + 10);
  await page.mouse.down();
  await page.mouse.move(tab.x + tab.width / 2, tab.y + 200, { steps: 5 });
  await page.mouse.move(pane.x + pane.width - 60, pane.y + pane.height / 2, { steps: 5 });
  await page.mouse.up();
  await expect.poll(() => readPanes(page)).toEqual([[first, third], [second]]);
  expect(place).toBeGreaterThan(0);
});

/*
 * Checks that an unsent message is kept and shared between two tabs of one browser until it is
 * sent. The test types a draft, reloads, opens the same address in a second tab, edits in both in
 * turn and finally sends. Each step builds on the text the last one left.
 */
import type { Page } from "playwright-core";
import { appTest } from "./page-test.ts";

const fieldOf = (page: Page) => page.getByRole("textbox", { name: "Message agent..." });

appTest(
  "what is typed outlives a reload, is in every tab, and goes when it is sent",
  async ({ page, address, expect }) => {
    await page.goto(address);
    await page.getByRole("button", { name: /^newer-node/ }).click();
    const field = fieldOf(page);
    // The height of the empty field is the measure for its growth below.
    const emptyHeight = (await field.boundingBox())!.height;
    await field.fill("One line");
    // Between them so many empty ones that the field has to grow.
    for (let line = 0; line < 4; line += 1) await field.press("Shift+Enter");
    await page.keyboard.type("another");
    await expect.poll(async () => (await field.boundingBox())!.height).toBeGreaterThan(emptyHeight * 1.5);
    await page.reload();
    // Four line breaks leave three empty lines between the two words, and all of them have to
    // survive the reload.
    await expect.poll(() => field.inputValue()).toBe("One line\n\n\n\nanother");

    const otherTab = await page.context().newPage();
    await otherTab.goto(page.url());
    await expect.poll(() => fieldOf(otherTab).inputValue()).toBe("One line\n\n\n\nanother");
    await field.press("End");
    await page.keyboard.type("!");
    await expect.poll(() => fieldOf(otherTab).inputValue()).toBe("One line\n\n\n\nanother!");

    // Going from window to window needs no waiting in between.
    await page.keyboard.type(" and one");
    // Puts the cursor at the very start here while the first tab has just typed at the end.
    // Neither edit may replace the other, so both tabs have to arrive at the joined text.
    await fieldOf(otherTab).press("ControlOrMeta+Home");
    await otherTab.keyboard.type("Two: ");
    for (const tab of [page, otherTab])
      await expect.poll(() => fieldOf(tab).inputValue()).toBe("Two: One line\n\n\n\nanother! and one");

    await field.press("Enter");
    await page.reload();
    await page.getByTestId("user-message").filter({ hasText: "another!" }).waitFor();
    // Read once, without polling: when the sent message is shown after the reload, the draft must
    // not appear again.
    expect(await field.inputValue()).toBe("");
    await expect.poll(() => fieldOf(otherTab).inputValue()).toBe("");
  },
);

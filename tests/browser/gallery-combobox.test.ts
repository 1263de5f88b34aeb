/*
 * Tests the gallery's combobox page as a popover in a wide window and as a sheet in a compact one.
 * Each test opens a picker by its trigger, searches, and reads the outcome from a line of text on
 * the page. The number in that line goes up with each choice, so it also shows when nothing was
 * chosen.
 */
import type { Page } from "playwright-core";
import { galleryTest } from "./page-test.ts";

/**
 * Looked for inside the dialog only, so a trigger with the same name is never taken for an option.
 */
const row = (page: Page, name: string) => page.getByRole("dialog").getByRole("button", { name, exact: true });
const trigger = (page: Page, name: string) => page.getByRole("button", { name, exact: true });

galleryTest("the keyboard alone finds and chooses an option, beside the trigger", async ({ page, address, expect }) => {
  await page.setViewportSize({ width: 1280, height: 800 });
  await page.goto(`${address}/combobox`);
  await trigger(page, "Branch").focus();
  await page.keyboard.press("Enter");
  await row(page, "develop").waitFor();
  // What is typed at once is in the field already.
  await page.keyboard.type("dom");
  // The filter has worked once this row is gone. An arrow pressed earlier could move through the
  // unfiltered list.
  await row(page, "develop").waitFor({ state: "detached" });
  await page.keyboard.press("ArrowDown");
  await page.keyboard.press("Enter");
  await page.getByText("Branch: fix/login-domain (1)").waitFor();
  await expect.poll(() => trigger(page, "Branch").evaluate((it) => it === document.activeElement)).toBe(true);

  // Opens the picker again without a click, which works only because the focus went back to the
  // trigger.
  await page.keyboard.press("Enter");
  await page.keyboard.type("new");
  await page.keyboard.press("Enter");
  await page.getByText("Branch: new (2)").waitFor();
  await page.keyboard.press("Enter");
  await page.keyboard.press("Escape");
  await page.getByRole("dialog").waitFor({ state: "detached" });
  // Still 2: Escape closed the picker without choosing.
  await page.getByText("Branch: new (2)").waitFor();

  // A button in the popover is pressed, rather than the highlighted row chosen.
  await trigger(page, "Several").click();
  await page.getByRole("button", { name: "Manage branches" }).focus();
  await page.keyboard.press("Enter");
  await page.keyboard.press("Escape");
  await page.getByText("Several: none (0)").waitFor();
});

galleryTest(
  "a popover above its anchor keeps its place and size while it is searched",
  async ({ page, address, expect }) => {
    await page.setViewportSize({ width: 1280, height: 800 });
    await page.goto(`${address}/combobox`);
    await trigger(page, "Above").click();
    await row(page, "main").waitFor();
    // Position and size together, so a list that gets shorter may neither shrink the popover nor
    // move it.
    const frame = async () => (await page.getByRole("dialog").boundingBox())!;
    const before = await frame();
    await page.keyboard.type("main");
    await row(page, "develop").waitFor({ state: "detached" });
    expect(await frame()).toEqual(before);
  },
);

galleryTest("a compact window has the same picker as a sheet", async ({ page, address }) => {
  await page.setViewportSize({ width: 390, height: 780 });
  await page.goto(`${address}/combobox`);
  await trigger(page, "Branch").click();
  await page.getByRole("textbox").fill("rel");
  await row(page, "develop").waitFor({ state: "detached" });
  // The line below shows release, not the row's label, so the two texts are not interchangeable.
  await row(page, "release/2026-12").click();
  await page.getByRole("dialog").waitFor({ state: "detached" });
  await page.getByText("Branch: release (1)").waitFor();

  await trigger(page, "Branch").click();
  await page.getByRole("textbox").fill("new");
  await page.keyboard.press("Enter");
  await page.getByText("Branch: new (2)").waitFor();
  await page.getByRole("dialog").waitFor({ state: "detached" });
  await trigger(page, "Host").click();
  await row(page, "Studio").waitFor();
  await page.keyboard.press("Escape");
  await page.getByRole("dialog").waitFor({ state: "detached" });
});

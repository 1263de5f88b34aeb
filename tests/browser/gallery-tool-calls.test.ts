/*
 * Taps where a row's hover button lies and expects the row to unfold, then brings the mouse there
 * and expects the same spot to open the file.
 */
import { galleryTest } from "./page-test.ts";

galleryTest("a finger never meets the button that only a mouse brings up", async ({ browser, address, expect }) => {
  const context = await browser.newContext({ viewport: { width: 1100, height: 800 }, hasTouch: true });
  const page = await context.newPage();
  await page.goto(`${address}/tool-calls`);
  const row = page.getByTestId("tool-call-badge").filter({ hasText: "Readsrc/settle.js" }).first();
  const openFile = row.getByTestId("tool-call-open-file");
  const { x, y, width, height } = (await openFile.boundingBox())!;
  await page.touchscreen.tap(x + width / 2, y + height / 2);
  await row.getByText("formatAmount").first().waitFor();

  // The wait begins before the click, since the message may come at once.
  const opened = page.waitForEvent("console");
  await row.hover();
  await openFile.click();
  expect((await opened).text()).toBe("open /home/mara/split/src/settle.js");
  await context.close();
});

/*
 * Opens the gallery's requests page at phone width, unfolds one card and gathers the text of each
 * div in it that sticks out of the card or holds more than it shows.
 */
import { galleryTest } from "./page-test.ts";

galleryTest("no part of what an agent asks for is out of sight", async ({ browser, address, expect }) => {
  const context = await browser.newContext({ viewport: { width: 390, height: 800 }, hasTouch: true });
  const page = await context.newPage();
  await page.goto(`${address}/requests`);
  const card = page.getByRole("group", { name: "echo ok" });
  await card.getByRole("button", { name: "Show all of it" }).click();
  const cut = await card.evaluate((element) => {
    const { left, right } = element.getBoundingClientRect();
    const isCut = (part: Element) => {
      const box = part.getBoundingClientRect();
      // Both widths are rounded to whole pixels, so a difference of one is not yet a cut.
      return box.left < left || box.right > right || part.scrollWidth > part.clientWidth + 1;
    };
    return [...element.querySelectorAll("div")].filter(isCut).map(({ textContent }) => textContent);
  });
  expect(cut).toEqual([]);
  await context.close();
});

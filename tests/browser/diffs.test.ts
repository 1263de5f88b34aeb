/*
 * Exercises the diff view, whose code is painted on canvases and so has no ordinary text to
 * select. The tests use mouse, touch and keyboard at computed positions and judge the result by
 * the clipboard, the scroll position, the focus or the text that was painted. The positions rest
 * on rows 18 high below a header of 30, so a change of either has to be made here too.
 */
import type { Page } from "playwright-core";
import { galleryTest } from "./page-test.ts";

const view = (page: Page) => page.getByTestId("git-diff-scroll");
const press = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).click();

/**
 * The canvas is awaited as well as the header, since the code can't be selected before it is
 * painted.
 */
async function openDiff(page: Page, address: string): Promise<void> {
  await page.goto(`${address}/diffs`);
  await page.getByTestId("diff-file-0-toggle").waitFor();
  await page.locator("canvas").first().waitFor();
}

/** Below the first header, in points from the view's top left corner; rows are 18 high. */
async function drag(page: Page, from: [number, number], to: [number, number]): Promise<void> {
  const { x, y } = (await view(page).boundingBox())!;
  await page.mouse.move(x + from[0], y + from[1]);
  await page.mouse.down();
  // Moves in five steps, so the view receives moves on the way and not just one at the end.
  await page.mouse.move(x + to[0], y + to[1], { steps: 5 });
  await page.mouse.up();
}

async function copy(page: Page): Promise<string> {
  await page.keyboard.press("Control+C");
  return page.evaluate(() => navigator.clipboard.readText());
}

/**
 * The middle of a row, counted from 0 below the first header: row 4 is at 30 + 72 + 9 = 111.
 */
const rowY = (row: number) => 30 + 18 * row + 9;

galleryTest("painted code is selected and copied as it stands in the file", async ({ page, address, expect }) => {
  await page.context().grantPermissions(["clipboard-read", "clipboard-write"]);
  await openDiff(page, address);
  // Starts at the left edge of the code in row 4 and ends far to the right in row 5, so both lines
  // come whole, with their indentation and tabs.
  await drag(page, [37, rowY(4)], [900, rowY(5)]);
  expect(await copy(page)).toMatch(/^ {2}if .*\n\tconst tabbed =\titems.*0\);$/);
  // This position counts from the file's body, without the header's 30, so 18 + 9 is the middle of
  // row 1. A double click takes the word there.
  await page.getByTestId("diff-file-0-body").dblclick({ position: { x: 60, y: 18 + 9 } });
  expect(await copy(page)).toBe("function");

  // Side by side, the new side begins in the middle, and only that is copied.
  await press(page, "Layout");
  const middle = Math.floor((await view(page).boundingBox())!.width / 2);
  // Rows 2 to 6, both included, make the five lines expected below.
  await drag(page, [middle + 37, rowY(2)], [middle + 200, rowY(6)]);
  const text = await copy(page);
  expect(text.split("\n")).toHaveLength(5);
  expect(text).not.toContain("return sum");
  await view(page).press("Control+A");
  expect(await copy(page)).toContain("export const value59 = 59;");
});

galleryTest("a finger scrolls, and selects what it rests on", async ({ page, address, expect }) => {
  await page.context().grantPermissions(["clipboard-read", "clipboard-write"]);
  await openDiff(page, address);
  const { x, y } = (await view(page).boundingBox())!;
  // Playwright's own touchscreen can only tap, so moving a finger takes the browser's debugging
  // protocol.
  const devtools = await page.context().newCDPSession(page);
  // The first row is where the finger comes down and rests; the others are where it moves to. Half
  // rows are allowed, as for a slow movement.
  async function touch(restMs: number, ...rows: number[]): Promise<void> {
    for (const [index, row] of rows.entries()) {
      const touchPoints = [{ x: x + 110, y: y + rowY(row) }];
      await devtools.send("Input.dispatchTouchEvent", { type: index === 0 ? "touchStart" : "touchMove", touchPoints });
      if (index === 0) await page.waitForTimeout(restMs);
    }
    await devtools.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
  }
  // The finger rests for 700 ms before it moves, which makes this a selection. The scroll position
  // has to stay at 0 although the finger moves.
  await touch(700, 4, 4.5, 5);
  await page.getByRole("button", { name: "Copy", exact: true }).click();
  expect(await page.evaluate(() => navigator.clipboard.readText())).toMatch(/^items\.length === 0.*\n\tconst/);
  expect(await view(page).evaluate((element) => element.scrollTop)).toBe(0);
  // Without a rest the same gesture scrolls. From row 20 up to row 12 the finger travels 8 * 18 =
  // 144, well over the 50 asked for.
  await touch(0, 20, 18, 15, 12);
  await expect.poll(() => view(page).evaluate((element) => element.scrollTop)).toBeGreaterThan(50);
});

galleryTest("every file can be reached, folded and unfolded with the keyboard", async ({ page, address, expect }) => {
  await openDiff(page, address);
  const first = page.getByRole("button", { name: /receipt\.js/ });
  await view(page).focus();
  await page.keyboard.press("Tab");
  // The first file starts unfolded, so three presses fold, unfold and fold it. The press after the
  // loop unfolds it again, which the count of stops below relies on.
  for (const isExpanded of ["false", "true", "false"]) {
    await page.keyboard.press("Enter");
    await expect.poll(() => first.getAttribute("aria-expanded")).toBe(isExpanded);
  }
  await page.keyboard.press("Enter");
  // From the first header, one Tab leads to that file's code and four more to the headers 1 to 4,
  // which makes five.
  const last = page.getByTestId("diff-file-4-toggle");
  // The first file has long lines, and so is a stop of its own, where the arrow keys lead to their ends.
  for (let index = 0; index < 5; index += 1) await page.keyboard.press("Tab");
  await expect.poll(() => last.evaluate((element) => element === document.activeElement)).toBe(true);
  // What is painted can be read, once scrolling has come to rest.
  await expect.poll(() => page.getByText("+ export const value3 = 3;").count()).toBe(1);
});

galleryTest(
  "what is in view stays there while an agent writes, and is not painted again",
  async ({ page, address, expect }) => {
    // Has to run before the page's own scripts, so that nothing is painted without being recorded.
    await page.addInitScript(() => {
      const painted: string[] = [];
      const { prototype } = OffscreenCanvasRenderingContext2D;
      const fillText = Object.getOwnPropertyDescriptor(prototype, "fillText")!.value as typeof prototype.fillText;
      prototype.fillText = function paint(text: string, ...place) {
        // Notes the text and then paints as usual, with the same context and arguments, so the
        // page looks and behaves as before.
        painted.push(text);
        fillText.call(this, text, ...place);
      };
      Object.assign(globalThis, { painted });
    });
    await openDiff(page, address);
    await press(page, "Last file");
    const last = page.getByTestId("diff-file-4-toggle");
    await expect.poll(async () => (await last.boundingBox())!.y - (await view(page).boundingBox())!.y).toBe(0);
    // Empties the same array that the replaced method writes to. From here on it holds just what
    // is painted after the jump to the last file.
    await page.evaluate("painted.length = 0");
    const before = await view(page).evaluate((element) => element.scrollTop);
    await press(page, "Agent writes");
    // The agent's change adds five rows above the view. The scroll position has to grow by their
    // 90 for the header to stay where it was.
    await expect.poll(() => view(page).evaluate((element) => element.scrollTop)).toBe(before + 5 * 18);
    expect((await last.boundingBox())!.y).toBe((await view(page).boundingBox())!.y);
    // The lines in view contain "export", so a count of 0 shows that they were moved and not
    // painted anew.
    expect(await page.evaluate("painted.filter((text) => text === 'export').length")).toBe(0);

    // A comment that opens on a line pushes only what is below it.
    await view(page).evaluate((element) => element.scrollTo(0, 0));
    await page.getByTestId("diff-file-0-body").click({ position: { x: 10, y: 27 } });
    await expect
      .poll(() => page.getByTestId("diff-file-0-body").evaluate((body) => body.scrollHeight))
      .toBeGreaterThan(1000);
  },
);

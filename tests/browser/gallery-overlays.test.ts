/*
 * Tests the gallery's dialogs, menus and sheets for where the focus goes, where a menu is placed,
 * and what outlives a change between wide and compact. Most checks press keys through one helper
 * that waits for the page to settle and reports the focused element after each key. The placement
 * tests compare bounding boxes instead, and use the same helper to let frames pass before they
 * measure.
 */
import type { Page } from "playwright-core";
import { galleryTest } from "./page-test.ts";

const wide = { width: 1280, height: 800 };
const compact = { width: 390, height: 780 };

/** Presses the keys one after the other and tells what has the focus after each. */
async function focusAfter(page: Page, ...keys: string[]): Promise<string[]> {
  const names: string[] = [];
  for (const key of keys) {
    await page.keyboard.press(key);
    // What a key opens takes the focus with the next frame.
    await page.evaluate(() => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done))));
    names.push(
      await page.evaluate(() => {
        const focused = document.activeElement;
        // The label comes first, then the text. Text of nested elements is joined without a space,
        // hence names such as "Group byProject" below.
        return focused?.getAttribute("aria-label") ?? focused?.textContent ?? "";
      }),
    );
  }
  return names;
}

galleryTest(
  "Escape closes one overlay at a time and gives the focus back to what opened it",
  async ({ page, address, expect }) => {
    await page.setViewportSize(wide);
    await page.goto(`${address}/overlays`);
    await page.getByRole("button", { name: "Rename" }).click();
    await page.getByRole("button", { name: "More" }).click();
    await page.getByRole("dialog", { name: "A dialog over the dialog" }).waitFor();
    expect(await focusAfter(page, "Escape")).toEqual(["More"]);
    // The second press of a double click must not close the dialog below too.
    await page.getByRole("button", { name: "More" }).click();
    await page.getByRole("button", { name: "Close" }).last().dblclick();
    // This button is in the lower dialog, so reaching it also shows that the double click left
    // that dialog open.
    await page.getByRole("button", { name: "Theme" }).click();
    await page.getByRole("menu").waitFor();
    // The first Escape closes the menu only, the second the dialog, and each hands the focus to
    // its own opener.
    expect(await focusAfter(page, "Escape", "Escape")).toEqual(["Theme", "Rename"]);
  },
);

galleryTest("Tab stays within a dialog", async ({ page, address, expect }) => {
  await page.setViewportSize(wide);
  await page.goto(`${address}/overlays`);
  await page.getByRole("button", { name: "Long list" }).click();
  await page.getByRole("dialog").waitFor();
  const stops = ["Back", "Refresh", "Close", "Search models"];
  // Four Tabs go through the stops, the fifth wraps round to Back, and Shift+Tab wraps the other
  // way to Search models.
  expect(await focusAfter(page, "Tab", "Tab", "Tab", "Tab", "Tab", "Shift+Tab")).toEqual([
    ...stops,
    "Back",
    "Search models",
  ]);
});

galleryTest(
  "the keyboard alone works a menu and its pages, beside its trigger and in a sheet",
  async ({ page, address, expect }) => {
    await page.setViewportSize(wide);
    await page.goto(`${address}/overlays`);
    const trigger = page.getByRole("button", { name: "Display" });
    await trigger.focus();
    // ArrowDown goes from the first item to Show. Each ArrowRight opens a page and lands on its
    // first item, Checks and then Failed. Each ArrowLeft goes back to the item that led there.
    expect(await focusAfter(page, "Enter", "ArrowDown", "ArrowRight", "ArrowRight", "ArrowLeft", "ArrowLeft")).toEqual([
      "Group byProject",
      "Show",
      "Checks",
      "Failed",
      "Checks",
      "Show",
    ]);
    // A letter jumps to the item that begins with it. Choosing closes the menu, and the trigger
    // has the focus again, which the Enter in the compact window relies on.
    expect(await focusAfter(page, "r", "Enter")).toEqual(["Refresh", "Display"]);
    await page.getByText("chosen: Refresh").waitFor();

    await page.setViewportSize(compact);
    await page.keyboard.press("Enter");
    await page.getByRole("menu").waitFor();
    await page.getByRole("menuitem", { name: "Group by" }).focus();
    expect(await focusAfter(page, "ArrowDown", "Enter", "ArrowDown")).toEqual(["Show", "Checks", "Branches"]);
    await page.keyboard.press("Enter");
    await page.getByText("chosen: Branches").waitFor();
    await page.getByRole("menu").waitFor({ state: "detached" });
    // Shift does nothing by itself. It is pressed only so that the helper waits and reads the
    // focus.
    expect(await focusAfter(page, "Shift")).toEqual(["Display"]);
  },
);

galleryTest("an open menu stays under the pointer while its trigger moves away", async ({ page, address, expect }) => {
  await page.setViewportSize(wide);
  await page.goto(`${address}/overlays`);
  const trigger = page.getByRole("button", { name: "Display" });
  await trigger.click();
  const menu = page.getByRole("menu");
  await focusAfter(page, "ArrowDown");
  const place = await menu.boundingBox();
  await trigger.evaluate((button: HTMLElement) => (button.style.marginTop = "100px"));
  await focusAfter(page, "ArrowDown");
  expect(await menu.boundingBox()).toEqual(place);
});

galleryTest("a menu opens where its trigger is seen, and never out of sight", async ({ page, address, expect }) => {
  await page.setViewportSize(wide);
  await page.goto(`${address}/overlays`);
  const trigger = page.getByRole("button", { name: "Display" });
  const menu = page.getByRole("menu");
  const open = async () => {
    // Clicked from within the page, because Playwright's own click would first scroll the trigger
    // into view and undo the cases where it is far away.
    await trigger.evaluate((button: HTMLElement) => button.click());
    await menu.waitFor();
    await focusAfter(page, "ArrowDown");
  };
  const close = async () => {
    await page.keyboard.press("Escape");
    await menu.waitFor({ state: "detached" });
  };
  const isInSight = async () => {
    const { y, height } = (await menu.boundingBox())!;
    return y >= 0 && y + height <= page.viewportSize()!.height;
  };
  await open();
  // Kept for the end of the test, where the menu must open at this very place again.
  const place = await menu.boundingBox();
  await close();

  // Opens the context menu at 790 of 800 pixels, where there is no room for it below the pointer.
  await page.getByTestId("context-area").evaluate((area, clientY) => {
    area.dispatchEvent(new MouseEvent("contextmenu", { bubbles: true, cancelable: true, clientX: 300, clientY }));
  }, wide.height - 10);
  await expect.poll(isInSight).toBe(true);
  // Halves the window to 400 pixels while the menu is open, so it has to be placed anew without
  // being opened again.
  await page.setViewportSize({ ...wide, height: wide.height / 2 });
  await expect.poll(isInSight).toBe(true);
  await close();
  await page.setViewportSize(wide);

  for (const top of ["-3000px", "3000px"]) {
    await trigger.evaluate((button: HTMLElement, away) => (button.style.top = away), top);
    await open();
    await expect.poll(isInSight).toBe(true);
    await close();
  }
  // The trigger must be back where it was, or the comparison with the first place would mean
  // nothing.
  await trigger.evaluate((button: HTMLElement) => (button.style.top = ""));

  // Like a list in which something grows again and again, and which is put back in place right before each paint.
  await trigger.evaluate((button: HTMLElement) => {
    // Keeps the real setTimeout. Once the global is replaced, a call by name in growAndRun would
    // end up in growAndRun again.
    const later = setTimeout.bind(window);
    const grow = () => {
      button.style.top = "300px";
      // The observer is called after layout and before paint, so the shift to 300px can be
      // measured by scripts but is never painted. It disconnects at once to run a single time per
      // shift.
      new ResizeObserver((_, observer) => {
        observer.disconnect();
        button.style.top = "";
      }).observe(button);
    };
    const growAndRun = (run: () => void, delay?: number) =>
      later(() => {
        // Moves the button first, so whatever a timer measures finds it in the wrong place.
        grow();
        run();
      }, delay);
    Object.assign(window, { setTimeout: growAndRun });
  });
  await open();
  await expect.poll(() => menu.boundingBox()).toEqual(place);
});

galleryTest("a half-filled dialog survives the way from card to sheet and back", async ({ page, address, expect }) => {
  await page.setViewportSize(wide);
  await page.goto(`${address}/overlays`);
  await page.getByRole("button", { name: "Rename" }).click();
  await page.getByRole("textbox", { name: "Name" }).fill("half-typed");
  const header = page.getByTestId("form-dialog");
  // Begins wide, so this goes through both directions and ends as a sheet.
  for (const size of [compact, wide, compact]) {
    await page.setViewportSize(size);
    // The form's other presentation goes with an animation of its own.
    await expect.poll(() => header.count()).toBe(1);
    await expect.poll(() => page.getByRole("textbox", { name: "Name" }).inputValue()).toBe("half-typed");
  }
  await page.getByRole("button", { name: "Cancel" }).click();
  // The old form has to be gone first, or the wait after reopening could be met by the one that is
  // still leaving.
  await expect.poll(() => header.count()).toBe(0);
  await page.getByRole("button", { name: "Rename" }).click();
  await header.waitFor();
});

galleryTest("Enter in a sheet finds the last letter too", async ({ page, address }) => {
  await page.setViewportSize(compact);
  await page.goto(`${address}/overlays`);
  await page.getByRole("button", { name: "Rename" }).click();
  // Types key by key, with no wait between the last letter and Enter, so the submit comes right
  // after the last change.
  await page.getByRole("textbox", { name: "Name" }).pressSequentially("letters");
  await page.keyboard.press("Enter");
  await page.getByText('Renamed to "letters"').waitFor();
});

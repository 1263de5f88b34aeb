import { globSync } from "node:fs";
import { basename, join } from "node:path";
import type { Page } from "playwright-core";
import { galleryTest } from "./page-test.ts";

const folder = join(import.meta.dirname, "../../src/gallery");
// Some images of the messages cannot be loaded, which every page's test would take for a fault.
const pages = globSync("[a-z]*.tsx", { cwd: folder, exclude: ["messages.tsx"] }).map((file) => basename(file, ".tsx"));

const controls = new Set([
  "button",
  "link",
  "switch",
  "checkbox",
  "textbox",
  "searchbox",
  "combobox",
  "menuitem",
  "tab",
]);

/** What a screen reader or a keyboard could make nothing of, as Chromium's accessibility tree has it. */
async function findFaults(page: Page): Promise<string[]> {
  const session = await page.context().newCDPSession(page);
  const { nodes } = await session.send("Accessibility.getFullAXTree");
  return nodes.flatMap(({ ignored, role, name, properties }) => {
    if (ignored || !controls.has(role?.value)) return [];
    if (!name?.value) return [`${role?.value} without a name`];
    const canBeReached = properties?.some((it) => /focusable|disabled/.test(it.name) && it.value.value === true);
    return canBeReached ? [] : [`${role?.value} "${name.value}" is out of the keyboard's reach`];
  });
}

/** Goes through the page with the Tab key and names the stops that are no controls, or look as if they had no focus. */
async function findBadStops(page: Page): Promise<string[]> {
  const bad: string[] = [];
  for (;;) {
    await page.keyboard.press("Tab");
    const stop = await page.evaluate(async () => {
      const focused = document.activeElement as HTMLElement | null;
      if (!focused || focused === document.body) return undefined;
      // A field's frame shows the focus in its place.
      const look = () =>
        [focused, focused.parentElement!].map((element) => {
          const { outlineStyle, outlineWidth, borderColor } = getComputedStyle(element);
          return [outlineStyle === "none" ? "0px" : outlineWidth, borderColor];
        });
      const isOutlined = look().some(([width]) => width !== "0px");
      let isMarked = isOutlined;
      if (!isOutlined) {
        await new Promise((resolve) => setTimeout(resolve, 50));
        const marked = String(look());
        focused.blur();
        await new Promise((resolve) => setTimeout(resolve, 50));
        isMarked = String(look()) !== marked;
        focused.focus();
      }
      // What scrolls is a stop too, of the browser's own.
      const isControl = focused.matches("a, button, input, textarea, [role], :not([tabindex])");
      return { name: focused.getAttribute("aria-label") ?? focused.textContent, isGood: isControl && isMarked };
    });
    if (!stop) return bad;
    if (!stop.isGood) bad.push(stop.name);
  }
}

galleryTest.for(pages)(
  "the page %s can be heard, and worked with the keyboard",
  async (name, { page, address, expect }) => {
    await page.goto(`${address}/${name === "index" ? "" : name}`);
    await page.getByRole("link", { name: "Gallery" }).waitFor();
    // What comes late is looked at too. With frames in a page the browser sometimes never tells that it is at rest.
    await page.waitForLoadState("networkidle", { timeout: 5000 }).catch(() => undefined);
    expect(await findFaults(page)).toEqual([]);
    expect(await findBadStops(page)).toEqual([]);
  },
);

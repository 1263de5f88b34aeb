/*
 * Checks where a resident page is put, how large it is and that it stays put, by reading the
 * inline styles left on the view and its surface. Each test stubs the desktop bridge first,
 * because creating a view needs it. Views, surfaces and sizes outlive a test in the module's maps,
 * so pages are removed again by id. The last test dispatches webview events by hand and reads
 * their effect from the browser store.
 */
import { afterEach, expect, test, vi } from "vitest";
import { createFixedBrowserViewport, RESPONSIVE_BROWSER_VIEWPORT } from "./browser-records";
import { createWorkspaceBrowser, getBrowserRecord } from "./browser-store";
import {
  ensureResidentBrowserWebview,
  presentBrowserWebview,
  removeResidentBrowserWebview,
  resizeResidentBrowserWebview,
} from "./resident-webviews";

/**
 * Without a partition that begins with "persist:" and a registration call, creating the view
 * throws.
 */
const browser = { profilePartition: "persist:test", registerAttachedBrowser: async () => {} };
const placed = (...box: number[]) => ({ getBoundingClientRect: () => new DOMRect(...box) });
const read = ({ style: { left, top, width, height } }: HTMLElement) =>
  `${left},${top} ${width}x${height}`.replaceAll("px", "");
/**
 * The quote in the id would break an attribute selector built from it; the lookup compares
 * attribute values instead.
 */
const page = { browserId: 'odd"id', workspaceId: "w", url: "https://site.test/" };
afterEach(() => removeResidentBrowserWebview(page.browserId));

// In the first row the left edge 10.2 rounds up to 11 and the right edge 99.8 down to 99, which
// gives a box 88 wide. The view keeps its full width, 89.6 rounded to 90, and is shifted by -0.8,
// rounded to -1.
test.each([
  ["whole pixels inside of both", [10.2, 0, 89.6, 50], [0, 0, 500, 500], "11,0 88x50", "-1,0 90x50", "auto"],
  ["what is scrolled into view", [0, -60, 300, 400], [0, 40, 200, 200], "0,40 200x200", "0,-100 300x400", "auto"],
  ["nothing", [0, 300, 100, 100], [0, 0, 100, 100], "0,300 100x0", "0,0 100x100", "none"],
] as const)("a page shows %s", (_, target, clip, box, place, pointer) => {
  vi.stubGlobal("desktop", { browser });
  const view = ensureResidentBrowserWebview(page)!;
  const surface = view.parentElement!;
  presentBrowserWebview(page.browserId, view, placed(...target), placed(...clip), RESPONSIVE_BROWSER_VIEWPORT);
  expect([read(surface), read(view), surface.style.pointerEvents]).toEqual([box, place, pointer]);
  const phone = createFixedBrowserViewport(375, 667);
  presentBrowserWebview(page.browserId, view, placed(...target), placed(...clip), phone);
  // A fixed viewport changes the width of the view, not the box that clips it.
  expect([read(surface), view.style.width]).toEqual([box, "375px"]);
});

test("a page stays where it was put, and takes a size that was given before it came", () => {
  vi.stubGlobal("desktop", { browser });
  expect(resizeResidentBrowserWebview({ ...page, width: 800, height: 600 })).toEqual({ width: 800, height: 600 });
  // The refused size leaves the remembered 800 by 600 in place, which the view then starts with.
  expect(resizeResidentBrowserWebview({ ...page, width: 800, height: 0 })).toBeNull();
  const view = ensureResidentBrowserWebview(page)!;
  expect([view.style.width, view.parentElement!.style.width]).toEqual(["800px", "1px"]);
  // Appending the view again would make its page load anew, even under the same parent.
  const moved = vi.spyOn(view.parentElement!, "append");
  expect(ensureResidentBrowserWebview(page)).toBe(view);
  expect(moved).not.toHaveBeenCalled();
});

test("a refused address loads nothing, and what is on the page afterwards takes its place", () => {
  vi.stubGlobal("desktop", { browser });
  const { browserId, url } = createWorkspaceBrowser({ initialUrl: "file:///etc/passwd" });
  const view = ensureResidentBrowserWebview({ ...page, browserId, url })!;
  const tell = (name: string, details: object) => void view.dispatchEvent(Object.assign(new Event(name), details));
  tell("did-navigate", { url: "about:blank" });
  expect(view.getAttribute("src")).toBe("about:blank");
  expect(getBrowserRecord(browserId)).toMatchObject({ url, lastError: expect.any(String) });

  tell("did-navigate", { url: "https://site.test/" });
  // Something that the page has made, and a name that would fill the device.
  tell("did-start-loading", {});
  tell("did-navigate", { url: "blob:https://site.test/1" });
  tell("page-title-updated", { title: "x".repeat(1e6) });
  tell("did-stop-loading", {});
  const record = getBrowserRecord(browserId);
  expect(record).toMatchObject({ url: "https://site.test/", lastError: null, isLoading: false });
  expect(record?.title.length).toBeLessThan(1000);
  // This browser has an id of its own, which the shared cleanup does not cover.
  removeResidentBrowserWebview(browserId);
});

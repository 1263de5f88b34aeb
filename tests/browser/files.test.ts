/*
 * Drives the file explorer of the real page, once with the keyboard on a wide page and once by
 * touch on a phone-sized one. The tests act through the page and then check three places: what the
 * page shows, the folder on disk, and the requests that reach the host, which they record or
 * refuse through its fault hook. Each test is one long chain in which every step starts from the
 * selection, focus and open folders that the last one left. That is why nearly every key press is
 * followed by a wait.
 */
import { mkdir, readdir, writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { Page } from "playwright-core";
import type { Daemon } from "../../daemon/daemon.ts";
import { appTest } from "./page-test.ts";

const folderOf = ({ host }: Daemon) =>
  host.world.workspaces.directory.entries.find(({ name }) => name === "main")!.workspaceDirectory;
const rowOf = (page: Page, name: string) => page.getByRole("treeitem", { name, exact: true });
const fieldOf = (page: Page) => page.getByTestId("file-explorer-name-input");
const readChosen = (page: Page) =>
  page.evaluate(() => document.querySelector('[role="treeitem"][aria-selected="true"]')?.ariaLabel);

/**
 * The few fields of React's own tree nodes that the walk below reads. alternate is the same node
 * as it was before the commit, and null for one that is new.
 */
interface Fiber {
  child: Fiber | null;
  sibling: Fiber | null;
  alternate: Fiber | null;
  flags: number;
  memoizedProps: { row?: { entry: { name: string } } } | null;
}

/** React tells this hook of everything that it draws. Remembers the rows of the tree among it. */
function followDrawnRows(): void {
  const drawnRows: string[] = [];
  function visit(fiber: Fiber | null): void {
    for (let at = fiber; at; at = at.sibling) {
      const name = at.memoizedProps?.row?.entry.name;
      // Those that are there for the first time are not drawn anew.
      if (name && at.alternate && at.flags & 1) drawnRows.push(name);
      // React keeps the same child pointer where it skipped a whole branch, so an unchanged child
      // means that nothing below was drawn. Without this check, marks left from earlier commits
      // could be counted again.
      if (at.child !== at.alternate?.child) visit(at.child);
    }
  }
  const onCommitFiberRoot = (_: unknown, root: { current: Fiber }) => visit(root.current);
  // React calls inject once as it loads and onCommitFiberRoot after each commit. Nothing else of
  // the developer tools is needed for that.
  const hook = { supportsFiber: true, inject: () => 1, onCommitFiberRoot };
  // As a global, the list can be read and emptied by the test through its bare name.
  Object.assign(globalThis, { __REACT_DEVTOOLS_GLOBAL_HOOK__: hook, drawnRows });
}

appTest(
  "thousands of files are gone through and changed by keyboard alone",
  async ({ page, daemon, address, expect }) => {
    const folder = folderOf(daemon);
    await mkdir(join(folder, "many"));
    // Padded to nine characters, 7.txt becomes 00007.txt and 9999.txt becomes 09999.txt, so order
    // by name is order by number and names[0] is the first row.
    const names = Array.from({ length: 10_000 }, (_, index) => `${index}.txt`.padStart(9, "0"));
    await Promise.all(names.map((name) => writeFile(join(folder, "many", name), "")));

    // Must come before goto, since React looks for the hook only while it loads. The function is
    // sent as source text and so can use nothing from outside its own body.
    await page.addInitScript(followDrawnRows);
    await page.goto(address);
    await page.getByRole("button", { name: /(^|, )main(,|$)/ }).click();
    await page.getByRole("textbox", { name: "Message agent..." }).waitFor();
    await page.keyboard.press("Control+E");
    await page.getByRole("tab", { name: "Files" }).click();
    const tree = page.getByRole("tree", { name: "Files" });
    await rowOf(page, "many").waitFor();
    await tree.focus();
    while ((await readChosen(page)) !== "many") await page.keyboard.press("ArrowDown");
    await page.keyboard.press("ArrowRight");
    await rowOf(page, names[0]!).waitFor();

    // The folder is open already, so this second press moves the selection to its first child
    // instead.
    await page.keyboard.press("ArrowRight");
    await expect.poll(() => readChosen(page)).toBe(names[0]);
    // Emptied only once the first row is chosen, so that what follows counts a single step: the
    // row that loses the selection and the row that gains it.
    await page.evaluate("drawnRows.length = 0");
    await page.keyboard.press("ArrowDown");
    await expect.poll(() => readChosen(page)).toBe(names[1]);
    expect(await page.evaluate("drawnRows")).toEqual([names[0], names[1]]);

    // From one end to the other, and the row is in sight each time.
    const readPlace = () =>
      page.evaluate(() => {
        const row = document.querySelector('[role="treeitem"][aria-selected="true"]');
        // The chosen row may not be in the document at all. The -1 then fails the test for sight,
        // and the poll tries again.
        const { top, bottom } = row?.getBoundingClientRect() ?? { top: -1, bottom: -1 };
        return top > 0 && bottom <= innerHeight ? row!.ariaLabel : null;
      });
    await page.keyboard.press("End");
    await page.keyboard.press("Home");
    await expect.poll(readPlace).toBe(".agents");
    await page.keyboard.press("End");
    await expect.poll(readPlace).toBe("ruvak.json");

    // Its menu and another name. A name that the host refuses is not lost.
    const asked: string[] = [];
    // Only the first fs.entry request fails. Every later one is just recorded, so the length of
    // asked tells how often the host was asked.
    daemon.host.faults.beforeRequest = ({ type }) => {
      if (!type.startsWith("fs.entry")) return;
      asked.push(type);
      if (asked.length === 1) throw new Error("The disk is full");
    };
    await page.keyboard.press("Shift+F10");
    const rename = page.getByRole("menuitem", { name: "Rename" });
    await rename.waitFor();
    while (!(await rename.evaluate((item) => item === document.activeElement))) await page.keyboard.press("ArrowDown");
    await page.keyboard.press("Enter");
    // Keys go to whatever has the focus, so typing has to wait until the field has it.
    await expect.poll(() => fieldOf(page).evaluate((field) => field === document.activeElement)).toBe(true);
    await page.keyboard.type("settings.json");
    await page.keyboard.press("Enter");
    await page.getByText("The disk is full").waitFor();
    await expect.poll(() => fieldOf(page).inputValue()).toBe("settings.json");
    await page.keyboard.press("Enter");
    await expect.poll(() => readChosen(page)).toBe("settings.json");
    expect(asked).toEqual(["fs.entry.rename.request", "fs.entry.rename.request"]);
    expect(await readdir(folder)).toContain("settings.json");

    // A name outlives being scrolled out of sight, and is made once when the person goes on.
    await page.getByRole("button", { name: "New folder" }).click();
    await page.keyboard.type("drafts");
    await tree.evaluate((list) => void (list.scrollTop = 100_000));
    // The index and the scroll offset above belong together: this row must be among those drawn at
    // 100,000 pixels. Another row height needs another pair.
    await rowOf(page, names[3125]!).waitFor();
    await tree.evaluate((list) => void (list.scrollTop = 0));
    await expect.poll(() => fieldOf(page).inputValue()).toBe("drafts");
    // Still the two renames: scrolling the field away has sent nothing. Leaving it for another tab
    // then sends the third request.
    expect(asked).toHaveLength(2);
    await page.getByRole("tab", { name: /^What does/ }).click();
    await rowOf(page, "drafts").waitFor();
    expect(asked).toHaveLength(3);

    // A text that is selected elsewhere does not keep a row from being pressed.
    await page.getByTestId("user-message").filter({ visible: true }).first().selectText();
    await rowOf(page, "drafts").click();
    await expect.poll(() => rowOf(page, "drafts").getAttribute("aria-expanded")).toBe("true");
    daemon.host.faults.beforeRequest = undefined;

    // A folder that is opened while the host is away is there as soon as the host is.
    await page.context().setOffline(true);
    daemon.sessions.drop();
    await rowOf(page, ".agents").click();
    await page
      .getByRole("alert")
      .getByText(/not connected/)
      .waitFor();
    await page.context().setOffline(false);
    await rowOf(page, "skills").waitFor();
  },
);

appTest(
  "on a phone the files slide in from the right, and make way for what they open",
  async ({ browser, daemon, address, expect }) => {
    // Touch and mobile mode are fixed when a context is made, so this test makes its own and
    // closes it at the end.
    const context = await browser.newContext({ viewport: { width: 390, height: 700 }, hasTouch: true, isMobile: true });
    const page = await context.newPage();
    await page.goto(address);
    await page.getByRole("button", { name: "Open menu" }).filter({ visible: true }).tap();
    await page
      .getByTestId(/^sidebar-workspace-row-/)
      .and(page.getByLabel(/\bmain\b/))
      .first()
      .tap();
    const toggle = page.getByRole("button", { name: "Open Explorer sidebar" }).filter({ visible: true });
    await toggle.waitFor();

    const devTools = await context.newCDPSession(page);
    // Playwright's touchscreen only taps, so drags and long presses go through the browser's
    // protocol. A touchEnd carries no points, as the finger is gone.
    const touch = (type: "touchStart" | "touchMove" | "touchEnd", ...touchPoints: { x: number; y: number }[]) =>
      devTools.send("Input.dispatchTouchEvent", { type, touchPoints });
    const asked: string[] = [];
    daemon.host.faults.beforeRequest = ({ type }) => void asked.push(type);
    const readAsked = () => asked.filter((type) => /explorer|diff|commits/.test(type));
    await touch("touchStart", { x: 385, y: 300 });
    // Fifteen moves from 380 down to 100, starting near the right edge.
    for (let x = 380; x >= 100; x -= 20) await touch("touchMove", { x, y: 300 });
    const close = page.getByRole("button", { name: "Close Explorer sidebar" });
    await page.getByTestId("explorer-header").waitFor();
    // The finger is still down here. The panel can be seen already, but its requests must wait
    // until the finger is lifted.
    expect(readAsked()).toEqual([]);
    await touch("touchEnd");
    await close.waitFor();
    await expect.poll(readAsked).not.toEqual([]);
    await page.getByRole("tab", { name: "Files" }).tap();
    await rowOf(page, "src").tap();

    // A finger that rests on a row opens its menu.
    const row = (await rowOf(page, "settle.js").boundingBox())!;
    await touch("touchStart", { x: row.x + 50, y: row.y + 10 });
    await page.getByRole("menuitem", { name: "Rename" }).waitFor();
    await touch("touchEnd");
    await page.getByRole("menuitem", { name: "Rename" }).tap();
    await expect.poll(() => fieldOf(page).evaluate((field) => field === document.activeElement)).toBe(true);
    await page.keyboard.press("Escape");

    await rowOf(page, "money.js").tap();
    await close.waitFor({ state: "hidden" });
    await page
      .getByText(/^(money\.js|Files)$/)
      .filter({ visible: true })
      .first()
      .waitFor();
    await toggle.tap();
    await expect.poll(() => readChosen(page)).toBe("money.js");
    daemon.host.faults.beforeRequest = undefined;
    await context.close();
  },
);

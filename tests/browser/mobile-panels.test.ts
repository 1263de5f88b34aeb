import { appTest } from "./page-test.ts";

/** React tells this hook of everything that it draws. */
function countDrawings(): void {
  const drawings = { count: 0 };
  const hook = { supportsFiber: true, inject: () => 1, onCommitFiberRoot: () => (drawings.count += 1) };
  Object.assign(globalThis, { __REACT_DEVTOOLS_GLOBAL_HOOK__: hook, drawings });
}

appTest(
  "on a phone a finger pulls the list in from the edge, and what scrolls still scrolls",
  async ({ browser, address, expect }) => {
    const context = await browser.newContext({ viewport: { width: 390, height: 700 }, hasTouch: true, isMobile: true });
    const page = await context.newPage();
    await page.addInitScript(countDrawings);
    await page.goto(address);
    await page.getByRole("button", { name: "Open menu" }).filter({ visible: true }).click();
    await page
      .getByTestId(/^sidebar-workspace-row-/)
      .and(page.getByLabel(/\bmain\b/))
      .first()
      .click();
    const output = page.getByText("$ git commit --quiet").last();
    // Commands wrap. This one is as wide as a table can be.
    await output.evaluate((element) => (element.style.whiteSpace = "pre"));

    const devTools = await context.newCDPSession(page);
    const touch = (type: "touchStart" | "touchMove" | "touchEnd", ...touchPoints: { x: number; y: number }[]) =>
      devTools.send("Input.dispatchTouchEvent", { type, touchPoints });
    const drag = async (from: { x: number; y: number }, by: { x?: number; y?: number }, moves = 6) => {
      await touch("touchStart", from);
      for (let move = 1; move <= moves; move += 1) {
        const share = move / moves;
        await touch("touchMove", { x: from.x + (by.x ?? 0) * share, y: from.y + (by.y ?? 0) * share });
      }
      await touch("touchEnd");
    };
    const close = page.getByRole("button", { name: "Close sidebar" });

    // What is wider than the screen scrolls, and the way back to its start belongs to that.
    const row = { x: 40, y: (await output.boundingBox())!.y + 5 };
    const wide = await output.evaluateHandle((element) => {
      let parent: Element = element;
      while (!/auto|scroll/.test(getComputedStyle(parent).overflowX)) parent = parent.parentElement!;
      return parent;
    });
    const scrolled = () => wide.evaluate(({ scrollLeft }) => scrollLeft);
    await drag({ ...row, x: 300 }, { x: -250 });
    await expect.poll(scrolled).toBeGreaterThan(20);
    // It glides on for a while.
    const isGliding = async () => {
      const before = await scrolled();
      await page.waitForTimeout(150);
      return before !== (await scrolled());
    };
    await expect.poll(isGliding).toBe(false);
    // How far it has come depends on the time between the moves.
    await wide.evaluate((element) => element.scrollTo({ left: 100, behavior: "instant" }));
    await drag(row, { x: 300 });
    await expect.poll(scrolled).toBe(0);
    expect(await close.count()).toBe(0);

    const conversation = page.getByText("Context automatically compacted");
    const top = (await conversation.boundingBox())!.y;
    await drag({ x: 10, y: 300 }, { x: 5, y: 100 });
    await expect.poll(async () => (await conversation.boundingBox())!.y).toBeGreaterThan(top + 50);

    const drawn = await page.evaluate<number>("drawings.count");
    await drag({ x: 10, y: 300 }, { x: 200 }, 24);
    await close.waitFor();
    // The list comes into sight, and counts as reached; besides, the agent's clock ticks.
    expect(await page.evaluate<number>("drawings.count")).toBeLessThan(drawn + 20);
    await expect.poll(() => output.evaluate((element) => element.closest("[inert]") !== null)).toBe(true);

    // A row's menu lies within the row, which opens the workspace.
    await page
      .getByTestId(/^sidebar-workspace-kebab-/)
      .first()
      .tap();
    const menuRow = page.getByText("Copy path", { exact: true });
    await menuRow.waitFor();
    await page.keyboard.press("Escape");
    await menuRow.waitFor({ state: "hidden" });

    await drag({ x: 300, y: 300 }, { x: -200 });
    await close.waitFor({ state: "hidden" });
    await context.close();
  },
);

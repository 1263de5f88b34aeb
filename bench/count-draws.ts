import type { Page } from "playwright-core";
import { letPageRest } from "./demo-page.ts";

/** What React keeps of a component, as far as it matters here. */
interface Fiber {
  tag: number;
  flags: number;
  child: Fiber | null;
  sibling: Fiber | null;
  alternate: Fiber | null;
  stateNode: unknown;
}

/** Runs in the page before React does. It takes the place of React's developer tools, which are told of each commit. */
function watchCommits(): void {
  const element = 5;
  const functions = new Set([0, 11, 14, 15]);
  const drawnNow = 1;
  const watched = { selector: "", draws: 0 };

  function visit(fiber: Fiber, isWatched: boolean): void {
    if (isWatched && functions.has(fiber.tag) && fiber.flags & drawnNow) watched.draws += 1;
    // The same children: nothing below has been looked at.
    if (fiber.alternate && fiber.alternate.child === fiber.child) return;
    const isElement = fiber.tag === element && fiber.stateNode instanceof Element;
    const isNext = isWatched || (isElement && (fiber.stateNode as Element).matches(watched.selector));
    for (let child = fiber.child; child; child = child.sibling) visit(child, isNext);
  }

  const hook = {
    supportsFiber: true,
    renderers: new Map(),
    inject: () => 1,
    onCommitFiberUnmount() {},
    onCommitFiberRoot(_: number, root: { current: Fiber }) {
      if (watched.selector) visit(root.current, false);
    },
  };
  Object.assign(globalThis, { watched, __REACT_DEVTOOLS_GLOBAL_HOOK__: hook });
}

/** To be called before the page opens the app. */
export const prepareToCountDraws = (page: Page) => page.addInitScript(watchCommits);

/** How many components are drawn anew within what the selector finds, while something happens. */
export async function countDraws(page: Page, selector: string, act: () => Promise<unknown>): Promise<number> {
  await letPageRest(page, 300);
  await page.evaluate(`Object.assign(watched, { selector: ${JSON.stringify(selector)}, draws: 0 })`);
  await act();
  await letPageRest(page, 300);
  return page.evaluate<number>("watched.draws");
}

/*
 * Scrolls through a long conversation in the gallery and checks that what is read stays put while
 * rows grow, fold or come in. The first test plays steps drawn from a seed, while watchFrames,
 * running in the page, compares each frame with the one before and leaves its findings in
 * window.watch. The other tests each set up one situation and measure it. Most of them use rest to
 * wait for the view to stand still and findPlace to name the row at its top. Functions given to
 * evaluate run in the page, so they see only what is passed to them.
 */
import type { Page } from "playwright-core";
import { galleryTest } from "./page-test.ts";

/** Repeats a play: `READING_SEED=7 npm test -- tests/browser/reading-place`. */
const SEED = Number(process.env["READING_SEED"] ?? 1);
/**
 * With the same seed, a longer play begins with the same steps as a shorter one.
 */
const STEPS = Number(process.env["READING_STEPS"] ?? 36);

interface Watch {
  /** What the reader is doing; empty while everything that moves does so by itself. */
  act: string;
  /**
   * Is never emptied, so the test can look at it after each step and miss nothing in between.
   */
  faults: string[];
  /**
   * Shows whether rows out of view are really left out of the page.
   */
  mostRows: number;
}
declare global {
  interface Window {
    watch: Watch;
  }
}

/** Looks at each frame as it is painted, and notes what a reader would call a jump or a gap. */
function watchFrames(): void {
  // Both edges are measured from the top of the view, so a row that is partly scrolled out has a
  // negative top.
  interface Row {
    id: string;
    top: number;
    bottom: number;
  }
  interface Frame {
    act: string;
    height: number;
    rows: Row[];
    /**
     * How far the content reaches below the view: about 0 at the end, 500 when 500 pixels are
     * still to come.
     */
    end: number;
  }
  const list = document.querySelector("[data-testid=conversation]")!;
  const content = list.firstElementChild!;
  const watch: Watch = { act: "", faults: [], mostRows: 0 };
  window.watch = watch;
  let before: Frame | undefined;

  // Gives the first fault it finds, or undefined. Gaps are looked for in any frame it is given,
  // movement only where the frame before can be compared.
  function compare(frame: Frame): string | undefined {
    const seen = frame.rows.filter(({ top, bottom }) => bottom > 0 && top < frame.height);
    // Neighbours have to touch within a pixel: if one row ends at 240 and the next begins at 260,
    // there is a gap. An overlap counts as well.
    const hasGap = seen.some(({ top }, index) => index > 0 && Math.abs(top - seen[index - 1]!.bottom) > 1);
    if (seen.length === 0 || hasGap) return "has a gap";
    // Nothing can be said of movement in the first frame, right after an act of the reader, or
    // when the view has another height.
    if (!before || before.act || before.height !== frame.height) return undefined;
    // Whoever was at the end has to stay there, so rows may move up here as new ones come in.
    if (before.end < 1) return Math.abs(frame.end) > 1 ? `has left the end by ${frame.end}` : undefined;
    // The row that counts as read begins in the upper half of the view, for a height of 600 at 0
    // to 299. Without such a row nothing is judged.
    const read = before.rows.find(({ top }) => top >= 0 && top < frame.height / 2);
    const now = read && frame.rows.find(({ id }) => id === read.id);
    if (!read) return undefined;
    // A row that is gone altogether counts as moved too, and is reported as moved to undefined.
    if (!now || Math.abs(now.top - read.top) > 1) return `has moved ${read.id} from ${read.top} to ${now?.top}`;
    // What stands further down gives way to pictures, but is never pulled up.
    const pulled = before.rows.find(({ id, top }) => {
      // Only rows that began below the read one and within the view are looked at. From 400 to 600
      // is allowed, from 400 to 398 is a fault.
      const next = top > read.top && top < frame.height && frame.rows.find((row) => row.id === id);
      return next && next.top < top - 1;
    });
    return pulled && `has pulled up ${pulled.id}`;
  }

  function look(): void {
    requestAnimationFrame(look);
    // Kept from the start of the frame, since the test may set another act before the observer
    // reports.
    const { act } = watch;
    // A new observer tells where things stand after the last layout, right before the paint.
    const observer = new IntersectionObserver(
      (entries) => {
        // The first report holds every observed element, and one is enough for each frame.
        observer.disconnect();
        const view = entries[0]!.rootBounds!;
        // The content element has no row id and drops out here, as do rows without height.
        const rows = entries.flatMap(({ target, boundingClientRect: { top, bottom, height } }) => {
          const id = (target as HTMLElement).dataset["historyRowId"];
          return id && height > 0 ? [{ id, top: top - view.top, bottom: bottom - view.top }] : [];
        });
        const end = entries.find(({ target }) => target === content)!.boundingClientRect.bottom - view.bottom;
        const frame: Frame = { act, height: view.height, rows, end };
        const fault = act ? undefined : compare(frame);
        if (fault) watch.faults.push(fault);
        watch.mostRows = Math.max(watch.mostRows, rows.length);
        // Kept during an act as well. The first frame after it then finds before.act set and is
        // not judged by where the act began.
        before = frame;
      },
      { root: list },
    );
    for (const element of [content, ...content.querySelectorAll("[data-history-row-id]")]) observer.observe(element);
  }
  look();
}

/**
 * The first row that begins within the view, and how far below its top; "the end" when the view has reached the end of
 * the conversation, except for a line that may still have to be painted.
 */
const findPlace = (page: Page) =>
  page.evaluate(async () => {
    const list = document.querySelector("[data-testid=conversation]")!;
    const rows = [...list.querySelectorAll<HTMLElement>("[data-history-row-id]")];
    // An observer measures what is painted. At any other moment rows may have changed their size already, while the
    // view is brought back to its place only right before painting.
    const painted = await new Promise<IntersectionObserverEntry[]>((resolve) => {
      const observer = new IntersectionObserver(
        (entries) => {
          observer.disconnect();
          resolve(entries);
        },
        { root: list },
      );
      // The content goes first, so that painted[0] is its entry and the rows follow in their order
      // on the page.
      for (const element of [list.firstElementChild!, ...rows]) observer.observe(element);
    });
    const view = painted[0]!.rootBounds!;
    if (painted[0]!.boundingClientRect.bottom - view.bottom < 30) return "the end";
    const places = painted.slice(1).map(({ target, boundingClientRect }) => ({
      id: (target as HTMLElement).dataset["historyRowId"],
      top: Math.round(boundingClientRect.top - view.top),
    }));
    // Tops are rounded already, so a row that begins 0.4 pixels too high still counts as beginning
    // at the top.
    return places.find(({ top }) => top >= 0);
  });

/** Comes back once the view has stood still for a while. */
const rest = (page: Page) =>
  page.evaluate(async () => {
    const list = document.querySelector("[data-testid=conversation]")!;
    // A move sets the count back, after which seven more frames have to pass without one. Starting
    // from -1 makes the first pass count as a move.
    for (let quiet = 0, top = -1; quiet < 8; quiet += 1) {
      if (Math.abs(list.scrollTop - top) > 0.5) quiet = 0;
      top = list.scrollTop;
      await new Promise(requestAnimationFrame);
    }
  });

/** The page's buttons stand above the conversation. */
const LOWEST_VIEW = 600 - 120;
const screens = { "a wide page": 1000, "a page as narrow as a phone": 350 };

galleryTest.for(Object.entries(screens))(
  "%s: whatever happens, what is read stays where it is",
  async ([, width], { page, address, expect }) => {
    await page.setViewportSize({ width, height: 720 });
    await page.goto(`${address}/long-conversation`);
    await page.locator("[data-history-row-id='live:1']").waitFor();
    await page.evaluate(watchFrames);
    // The wheel turns whatever is under the pointer, so the pointer has to stand above the
    // conversation.
    await page.mouse.move(200, 450);

    let seed = SEED;
    // Gives a whole number from 0 to below - 1, the same row of numbers for the same seed. Seed 1
    // leads to 1,103,527,590, about 0.51 of the modulus, so the first choice among the 11 names is
    // number 5, "to a question".
    const random = (below: number) => {
      seed = (seed * 1_103_515_245 + 12_345) % 2_147_483_648;
      return Math.floor((seed / 2_147_483_648) * below);
    };
    // Clicks from within the page. A click by Playwright would take the mouse away from the
    // conversation, and the next wheel would miss it.
    const press = (name: string) =>
      page.getByRole("button", { name, exact: true }).evaluate((button: HTMLElement) => button.click());
    const scroll = (distance: number) => page.mouse.wheel(0, distance);
    const reader: Record<string, () => Promise<unknown>> = {
      // Goes up by 100 to 999 pixels. It stands here under two names, which makes it twice as
      // likely to be drawn as the others.
      up: () => scroll(-100 - random(900)),
      "up again": () => scroll(-100 - random(900)),
      "far up": async () => {
        for (let turn = 0; turn < 12; turn += 1) await scroll(-900);
      },
      down: () => scroll(100 + random(2500)),
      "to the end": () => press("To the end"),
      "to a question": async () => {
        await press("To a question");
        await rest(page);
        // A question close to the end may not get as far up as 8 pixels below the top. The view is
        // then at the end, and that counts as found.
        const findTop = async () => {
          const place = await findPlace(page);
          return place === "the end" ? 8 : place?.top;
        };
        await expect.poll(findTop).toBe(8);
      },
      "away and back": async () => {
        // Compared again only if it was the end or began less than 480 / 2 = 240 pixels down,
        // which is the upper half of the lowest view.
        const place = await findPlace(page);
        await press("Hide");
        await page.waitForTimeout(200);
        await press("Show");
        // Further down than where one reads, rows may have moved up below a picture that has found its size meanwhile.
        if (place === "the end" || place!.top < LOWEST_VIEW / 2) expect(await findPlace(page)).toEqual(place);
      },
      resizes: () => page.setViewportSize({ width: width + random(3) * 35, height: 600 + random(3) * 100 }),
      unfolds: () =>
        page.evaluate(() => {
          const groups = [...document.querySelectorAll<HTMLElement>("[data-history-row-id] [aria-expanded]")];
          // Takes the first group that begins more than 200 pixels down the window, folded or not,
          // and does nothing if there is none.
          groups.find((group) => group.getBoundingClientRect().top > 200)?.click();
        }),
    };
    // While these happen the act stays empty, so each frame is judged: none of them may move what
    // is read.
    const others: Record<string, () => Promise<unknown>> = {
      "the agent speaks or falls silent": () => press("Speak"),
      "a question comes in": () => press("Ask"),
    };
    // The order of the names decides what a seed plays. An entry that is added or moved changes
    // every known play.
    const names = [...Object.keys(reader), ...Object.keys(others)];
    const played: string[] = [];
    for (let step = 0; step < STEPS; step += 1) {
      const name = names[random(names.length)]!;
      played.push(name);
      await page.evaluate((act) => void (window.watch.act = act), name in reader ? name : "");
      await (reader[name] ?? others[name]!)();
      // The act is cleared only once the view stands still, or the rest of the reader's own
      // scrolling would be taken for a fault.
      if (name in reader) await rest(page);
      await page.evaluate(() => void (window.watch.act = ""));
      // Up to 299 milliseconds in which nobody touches the page, and anything that still moves is
      // noted.
      await page.waitForTimeout(random(300));
      const { faults } = await page.evaluate(() => window.watch);
      expect(faults, `after ${played.join(", ")}`).toEqual([]);
    }
    // The conversation has some thousand rows.
    expect((await page.evaluate(() => window.watch)).mostRows).toBeLessThan(90);
  },
);

galleryTest(
  "what is unfolded at the end stays where it is, whatever comes in with it",
  async ({ page, address, expect }) => {
    await page.goto(`${address}/long-conversation`);
    const question = page.getByRole("button", { name: "Ask", exact: true });
    for (let turn = 0; turn < 3; turn += 1) await question.click();
    await page.getByText("Calls of row:3602").waitFor();
    /** Presses all of them at once, and gives how far the first has moved then. */
    const press = (...names: string[]) =>
      page.evaluate(async (wanted) => {
        const buttons = [...document.querySelectorAll<HTMLElement>("button, [role=button]")];
        const pressed = wanted.map((name) => buttons.find(({ textContent }) => textContent === name)!);
        const { top } = pressed[0]!.getBoundingClientRect();
        // All clicks fall into one task, so the page cannot paint between the unfolding and what
        // comes in with it.
        for (const button of pressed) button.click();
        for (let frame = 0; frame < 3; frame += 1) await new Promise(requestAnimationFrame);
        return Math.abs(pressed[0]!.getBoundingClientRect().top - top);
      }, names);
    // The end was in view, and the new question would pull it along. The button just pressed has
    // to win.
    expect(await press("Calls of row:3602", "Ask")).toBeLessThan(1);
    await press("To the end");
    await rest(page);
    expect(await press("Calls of the question")).toBeLessThan(1);
    // Folded again, it has the end in view as before.
    await rest(page);
    // What was unfolded has pushed the end out of view, and the view has not followed.
    expect(await findPlace(page)).not.toBe("the end");
    await press("Calls of the question");
    await rest(page);
    // Something new has to come in to show that the view follows the end again after the folding.
    await press("Ask");
    await expect.poll(() => findPlace(page)).toBe("the end");
  },
);

galleryTest("a plan that is longer than the view stays where it is read", async ({ page, address, expect }) => {
  await page.goto(`${address}/long-conversation`);
  await page.locator("[data-history-row-id='live:1']").waitFor();
  await page.getByRole("button", { name: "Plan", exact: true }).click();
  await page.mouse.move(200, 450);
  await page.mouse.wheel(0, -400);
  await page.getByText("Further up, live:1").waitFor();
  await rest(page);
  /** As it is painted: pictures still come in further up. */
  const findTop = () =>
    page.getByTestId("plan").evaluate(
      (plan) =>
        new Promise<number>((resolve) => {
          const observer = new IntersectionObserver(([entry]) => {
            observer.disconnect();
            resolve(entry!.boundingClientRect.top);
          });
          observer.observe(plan);
        }),
    );
  const before = await findTop();
  await page.getByRole("button", { name: "Ask", exact: true }).click();
  // Being in the document is enough, as the question comes in below the part that is read.
  await page.getByText("And then?").waitFor({ state: "attached" });
  expect(Math.abs((await findTop()) - before)).toBeLessThan(1);
});

galleryTest(
  "the end lets go of whoever scrolls up, and takes back whoever returns",
  async ({ page, address, expect }) => {
    await page.goto(`${address}/long-conversation`);
    await page.locator("[data-history-row-id='live:1']").waitFor();
    await page.getByRole("button", { name: "Speak" }).click();
    const list = page.getByTestId("conversation");
    const { x, y, width, height } = (await list.boundingBox())!;
    const gestures: Record<string, () => Promise<unknown>> = {
      wheel: () => page.mouse.wheel(0, -300),
      async key() {
        // Puts the focus into the conversation, without which the key would scroll something else
        // or nothing.
        await page.mouse.click(x + 300, y + 300);
        await page.keyboard.press("PageUp");
      },
      async thumb() {
        // Aims at the scrollbar, 6 pixels from the right edge. With the view at the end, its thumb
        // reaches down to here.
        await page.mouse.move(x + width - 6, y + height - 12);
        await page.mouse.down();
        await page.mouse.move(x + width - 6, y + height - 60, { steps: 4 });
        await page.mouse.up();
      },
    };
    for (const [name, scrollUp] of Object.entries(gestures)) {
      await page.mouse.move(x + 300, y + 300);
      await scrollUp();
      await rest(page);
      const place = await findPlace(page);
      await page.waitForTimeout(300);
      // The name stands on both sides only so that a failure tells which gesture it was.
      expect([name, await findPlace(page)]).toEqual([name, place]);
      expect(place).not.toBe("the end");
      await page.mouse.move(x + 300, y + 300);
      await expect
        .poll(async () => {
          // Scrolls again at each try, because the agent is speaking and the end moves further
          // down meanwhile.
          await page.mouse.wheel(0, 5000);
          return findPlace(page);
        })
        .toBe("the end");
      await page.waitForTimeout(300);
      expect([name, await findPlace(page)]).toEqual([name, "the end"]);
    }
  },
);

galleryTest(
  "whatever else scrolls, the end stays in view, unless the browser has found something",
  async ({ page, address, expect }) => {
    await page.goto(`${address}/long-conversation`);
    await page.locator("[data-history-row-id='live:1']").waitFor();
    const list = page.getByTestId("conversation");
    // Sets the position by script, with no wheel, key or press that would show a reader's wish.
    const scrollFromOutside = () => list.evaluate((element) => void (element.scrollTop -= 900));
    await scrollFromOutside();
    await expect.poll(() => findPlace(page)).toBe("the end");
    // The mouse button is up again, though the mouse has not moved since.
    await list.click({ position: { x: 300, y: 300 } });
    await page.waitForTimeout(200);
    await scrollFromOutside();
    await expect.poll(() => findPlace(page)).toBe("the end");

    // The browser's own search has the keys, and brings what it finds into view.
    await rest(page);
    await page.evaluate(() => {
      (document.activeElement as HTMLElement | null)?.blur();
      // Stands in for the browser's search field having the focus, which a test cannot open. From
      // here on the page believes that the keys go elsewhere.
      document.hasFocus = () => false;
    });
    // Before anything is painted, a row gets lower and as high again.
    await list.evaluate(async (element) => {
      const row = [...element.querySelectorAll<HTMLElement>("[data-history-row-id]")].at(-1)!;
      await new Promise(requestAnimationFrame);
      // Each margin gets a task of its own, so the page can notice the lower row before it is as
      // high as ever again.
      for (const margin of ["", "-40px", ""]) {
        row.style.marginBottom = margin;
        await new Promise((done) => void setTimeout(done));
      }
      for (let frame = 0; frame < 3; frame += 1) await new Promise(requestAnimationFrame);
    });
    expect(await findPlace(page)).toBe("the end");
    // The same scroll as above, which was undone while the page had the focus, now has to be left
    // alone.
    await scrollFromOutside();
    await page.waitForTimeout(200);
    expect(await findPlace(page)).not.toBe("the end");
  },
);

galleryTest("one word costs one layout", async ({ page, address, expect }) => {
  await page.goto(`${address}/long-conversation`);
  await page.locator("[data-history-row-id='live:1']").waitFor();
  await rest(page);
  // Layouts are counted by the browser itself, over the DevTools protocol that only Chromium
  // speaks.
  const session = await page.context().newCDPSession(page);
  await session.send("Performance.enable");
  const countLayouts = async () =>
    (await session.send("Performance.getMetrics")).metrics.find(({ name }) => name === "LayoutCount")!.value;
  const before = await countLayouts();
  const words = 60;
  await page.getByRole("button", { name: "One word" }).evaluate(async (button: HTMLElement, count) => {
    for (let word = 0; word < count; word += 1) {
      button.click();
      await new Promise(requestAnimationFrame);
    }
  }, words);
  // Sixty words may cost 65 layouts at most. The small allowance is for what else the page does,
  // and a second layout for each word would give about 2.
  expect(((await countLayouts()) - before) / words).toBeLessThan(1.1);
});

galleryTest("a press meets what is seen, though the answer has just grown", async ({ page, address, expect }) => {
  await page.setViewportSize({ width: 350, height: 720 });
  await page.goto(`${address}/long-conversation`);
  await page.locator("[data-history-row-id='live:1']").waitFor();
  await rest(page);
  const distances = await page.getByRole("button", { name: "One word" }).evaluate(async (button: HTMLElement) => {
    const list = document.querySelector("[data-testid=conversation]")!;
    const style = document.head.appendChild(document.createElement("style"));
    const found: number[] = [];
    // Each turn makes every row one pixel lower while the click adds a word, so shrinking and
    // growing meet in the same frame.
    for (let left = 60; left > 0; left -= 1) {
      // Styles that come late can make rows lower, and the browser then moves the view by itself.
      style.textContent = `[data-history-row-id] { padding-bottom: ${left}px }`;
      // The first turn adds 60 pixels to every row at once, and the page gets three frames to
      // settle before anything is measured.
      if (left === 60) for (let frame = 0; frame < 3; frame += 1) await new Promise(requestAnimationFrame);
      // Asking for a measure forces the layout now, so the view has been moved already when the
      // click comes.
      list.getBoundingClientRect();
      button.click();
      // A press can come next, before anything is painted.
      await new Promise((done) => void setTimeout(done));
      // What is left to scroll, 0 at the very end. It is measured before a frame is waited for, as
      // a press would meet it.
      found.push(Math.round(list.scrollHeight - list.clientHeight - list.scrollTop));
    }
    return found;
  });
  expect(new Set(distances)).toEqual(new Set([0]));
});

galleryTest("what gets lower above the place that is read does not move it", async ({ page, address, expect }) => {
  await page.goto(`${address}/long-conversation`);
  await page.locator("[data-history-row-id='live:1']").waitFor();
  await page.mouse.move(200, 450);
  await page.mouse.wheel(0, -900);
  await rest(page);
  const places = await page.getByTestId("conversation").evaluate(async (list) => {
    const { top } = list.getBoundingClientRect();
    const rows = [...list.querySelectorAll("[data-history-row-id]")];
    // The first row that begins below the view's top is next - 1. It gets the picture, and the row
    // after it is the one to watch.
    const next = rows.findIndex((row) => row.getBoundingClientRect().top > top) + 1;
    const findNext = async () => {
      for (let frame = 0; frame < 3; frame += 1) await new Promise(requestAnimationFrame);
      return Math.round(rows[next]!.getBoundingClientRect().top - top);
    };
    const picture = document.createElement("div");
    picture.style.height = "200px";
    rows[next - 1]!.prepend(picture);
    // Without the picture, its row ends so close below the view's top that it counts as read.
    // Other pictures still find their size, and one may do so before the scroll is noticed.
    let before = await findNext();
    for (let turn = 0; before !== 204 && turn < 9; turn += 1) {
      // If the row stands at 320, scrolling on by 116 brings it to 204. The loop repeats this when
      // a picture elsewhere has moved it again, for nine turns at most.
      list.scrollTop += before - 204;
      before = await findNext();
    }
    // Takes 200 pixels away above the watched row. Left alone, it would go from 204 to 4, so the
    // view has to scroll back by as much.
    picture.remove();
    return [before, await findNext()];
  });
  expect(places).toEqual([204, 204]);
});

galleryTest("a jump finds its row, however wrong the heights were guessed", async ({ page, address, expect }) => {
  await page.setViewportSize({ width: 350, height: 720 });
  await page.goto(`${address}/long-conversation`);
  await page.locator("[data-history-row-id='live:1']").waitFor();
  await rest(page);
  const tops = await page.getByRole("button", { name: "To a question" }).evaluate(async (button: HTMLElement) => {
    const list = document.querySelector("[data-testid=conversation]")!;
    const { top } = list.getBoundingClientRect();
    const found: (number | undefined)[] = [];
    for (let jump = 0; jump < 20; jump += 1) {
      button.click();
      // Only a task is waited for and not a frame, so the jump has no series of frames in which to
      // correct itself.
      await new Promise((done) => void setTimeout(done));
      const places = [...list.querySelectorAll("[data-history-row-id]")].map((row) => row.getBoundingClientRect().top);
      found.push(places.map((place) => Math.round(place - top)).find((place) => place >= 0));
    }
    return found;
  });
  // Each of the 20 jumps has to leave a row exactly 8 pixels below the top. One that missed would
  // add a second number to the set.
  expect(new Set(tops)).toEqual(new Set([8]));
});

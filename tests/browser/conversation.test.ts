/*
 * Tests where a conversation stands while its content, its size or its panel changes. Positions
 * are measured in the page itself, from bounding boxes, from the distance to the end of the list,
 * or from what lies at a point of the screen. Some tests expect the view to stick to the end,
 * others expect the row being read to stay where it is. Long histories come from prompts such as
 * /handbook and /calls or from the demo's own conversations, and faults on the daemon hold back an
 * answer where timing matters.
 */
import type { Locator, Page } from "playwright-core";
import { createDeferred } from "../../src/base/deferred.ts";
import { appTest } from "./page-test.ts";

/** Whether the middle of it is on the screen, with nothing over it. */
const isSeen = (thing: Locator) =>
  thing.evaluate((element) => {
    // The point lies 2 pixels in from the left edge at half height. Outside of the viewport there
    // is no element at a point, and contains(null) is false, so scrolled away and covered both
    // count as unseen.
    const { x, y, height } = element.getBoundingClientRect();
    return element.contains(document.elementFromPoint(x + 2, y + height / 2));
  });

appTest("a conversation stays at its end, except while the person is elsewhere", async ({ page, address, expect }) => {
  await page.goto(address);
  await page.getByRole("button", { name: /\bmain\b/ }).click();
  const end = page.getByRole("button", { name: "Accept", exact: true });
  await expect.poll(() => isSeen(end)).toBe(true);
  // Another width wraps the text anew and changes the height of the content, so the end would move
  // out of view if the position were merely kept.
  await page.setViewportSize({ width: 600, height: 500 });
  await expect.poll(() => isSeen(end)).toBe(true);
  await page.setViewportSize({ width: 1280, height: 720 });
  await expect.poll(() => isSeen(end)).toBe(true);

  const call = page.getByRole("button", { name: /^Shell node/ });
  // Hovering scrolls the call into view first, so the box measured next is not changed by the
  // scrolling a click may need.
  await call.hover();
  const before = await call.boundingBox();
  await call.click();
  // What opens pushes the end out of view, and the call itself must not move: the person is
  // reading there now.
  await expect.poll(() => isSeen(end)).toBe(false);
  expect(await call.boundingBox()).toEqual(before);

  await page.getByRole("textbox", { name: "Message agent..." }).fill("And then?");
  await page.keyboard.press("Enter");
  // Sending a message ends that stay, and the view follows the end again.
  await expect.poll(() => isSeen(page.getByText("And then?"))).toBe(true);
});

appTest("while an answer grows, its end is never painted out of place", async ({ page, address, expect }) => {
  await page.goto(address);
  await page.getByRole("button", { name: /^newer-node/ }).click();
  const prompt = page.getByTestId("user-message");
  await prompt.waitFor();
  // The array lives on in the page and is filled while the answer grows; the handle lets the test
  // read it afterwards.
  const distances = await prompt.evaluateHandle((element) => {
    // Holds how far the view is from its end: with 1500 pixels of content, 500 visible and 1000
    // scrolled, it is 0.
    const found: number[] = [];
    const list = element.closest("[data-testid=conversation]")!;
    // Sizes are told after the layout, and right before the paint.
    const note = () => found.push(Math.round(list.scrollHeight - list.clientHeight - list.scrollTop));
    new ResizeObserver(note).observe(list.firstElementChild!);
    return found;
  });
  await page.getByRole("textbox", { name: "Message agent..." }).fill("/handbook ");
  await page.keyboard.press("Enter");
  await page.getByText("That is all of it.").waitFor();
  // The observer reports once as soon as it starts, so more than three entries show that growth
  // was seen as well.
  await expect.poll(() => distances.evaluate((found) => found.length)).toBeGreaterThan(3);
  expect(new Set(await distances.jsonValue())).toEqual(new Set([0]));
});

appTest(
  "a press on a conversation that is still being drawn meets what it was aimed at",
  async ({ page, address, expect }) => {
    // The script runs before the app's own, so the observer is there when the first rows are
    // added.
    await page.addInitScript(() => {
      const distances: number[] = [];
      Object.assign(globalThis, { distances });
      // Whatever is pressed right after rows came in, and before the next paint, lies where it does now.
      new MutationObserver((changes) => {
        // Changes count if an added node is itself a history row. Text nodes have no dataset,
        // which the empty object stands in for.
        if (
          !changes.some(({ addedNodes }) =>
            [...addedNodes].some((node) => "historyRowId" in ((node as HTMLElement).dataset ?? {})),
          )
        )
          return;
        // Microtasks already queued, such as corrections of the scroll position, run before this
        // one, and it still runs before the next paint.
        queueMicrotask(() => {
          for (const list of document.querySelectorAll("[data-testid=conversation]"))
            if (list.checkVisibility())
              distances.push(Math.round(list.scrollHeight - list.clientHeight - list.scrollTop));
        });
      }).observe(document, { childList: true, subtree: true });
    });
    await page.goto(address);
    await page.getByRole("button", { name: /(^|, )handbook/ }).click();
    await page.getByText("That is all of it.").waitFor();
    const read = () => page.evaluate(() => (globalThis as unknown as { distances: number[] }).distances);
    // Without a measurement the set below would be empty and not equal to the one with 0.
    await expect.poll(async () => (await read()).length).toBeGreaterThan(0);
    expect(new Set(await read())).toEqual(new Set([0]));
  },
);

appTest("what was said earlier comes in above what one reads", async ({ browser, page, address, daemon, expect }) => {
  const open = async (device: Page) => {
    await device.goto(address);
    await device.getByRole("button", { name: /^newer-node/ }).click();
  };
  // The first device makes the history longer, so that the second has more to fetch than it loads
  // at first.
  await open(page);
  await page.getByRole("textbox", { name: "Message agent..." }).fill("/calls ");
  await page.keyboard.press("Enter");
  await page.getByText("Each kind of tool call in each status.").waitFor();

  // On another device, which holds nothing yet.
  const context = await browser.newContext();
  const other = await context.newPage();
  await open(other);
  // One promise tells that the request for earlier rows has arrived, the other holds back its
  // answer. Between the two the test can measure the view at rest.
  const asked = createDeferred();
  const answer = createDeferred();
  daemon.host.faults.beforeRequest = async (message) => {
    if (message.type !== "fetch_agent_timeline_request" || message.direction !== "before") return;
    asked.resolve();
    await answer.promise;
  };
  await other.getByText("Canceled plan").waitFor();
  // Any row may stand outside of the view, which nobody but a reader leads away from the end.
  await other.getByTestId("composer-viewport").hover({ position: { x: 300, y: 100 } });
  // One turn of the wheel may not reach the point where earlier rows are asked for, so it is
  // repeated every 50 milliseconds until the request comes.
  const scrolling = setInterval(() => void other.mouse.wheel(0, -1000), 50);
  await asked.promise;
  clearInterval(scrolling);
  // A handle to the element is needed here: once earlier rows are put in above, the first row
  // would be another one.
  const read = await other.locator("[data-history-row-id]").first().elementHandle();
  const before = await read.boundingBox();
  answer.resolve();
  await other.getByText("Can we upgrade anything?").last().waitFor({ state: "attached" });
  // The same row has to have the same box as before, although there is now more above it.
  await expect.poll(() => read.boundingBox()).toEqual(before);
  await context.close();
});

appTest("the outline leads to what was said first, and on from there", async ({ page, address, expect }) => {
  await page.goto(address);
  await page.getByRole("button", { name: /\bmain\b/ }).click();
  await page.getByRole("tab", { name: /^Every dinner/ }).click();
  const outline = page.getByRole("slider", { name: "Chat outline" });
  // Home selects the first entry, and its value text is what the person said there, by which the
  // message is found after the jump.
  await outline.press("Home");
  const wanted = (await outline.getAttribute("aria-valuetext"))!;
  await outline.press("Enter");
  const prompt = page.getByTestId("user-message").filter({ hasText: wanted }).first();
  await expect.poll(() => isSeen(prompt.getByText(wanted))).toBe(true);

  // The device does not hold what lies between this and the end.
  const missing = page.getByRole("button", { name: "Show what was said in between" });
  const second = page.getByText("receipts/dinner-2.txt", { exact: true });
  await missing.scrollIntoViewIfNeeded();
  // The text may already be on the page, so the test looks for a higher count and not for its mere
  // presence.
  const before = await second.count();
  await missing.click();
  await expect.poll(() => second.count()).toBeGreaterThan(before);
  await page.getByRole("button", { name: "Scroll to bottom" }).click();
  await missing.waitFor({ state: "hidden" });
});

appTest("after a jump, what was said before that can be read too", async ({ page, address, expect }) => {
  await page.goto(address);
  await page.getByRole("button", { name: /\bmain\b/ }).click();
  await page.getByRole("tab", { name: /^Every dinner/ }).click();
  const outline = page.getByRole("slider", { name: "Chat outline" });
  await outline.press("End");
  for (let pages = 0; pages < 10; pages += 1) await outline.press("PageUp");
  const wanted = (await outline.getAttribute("aria-valuetext"))!;
  await outline.press("Enter");
  await expect.poll(() => isSeen(page.getByTestId("user-message").filter({ hasText: wanted }).first())).toBe(true);
  const conversation = page.getByTestId("conversation").filter({ visible: true });
  // Collects the topmost message found after each scroll. Seven different ones show that earlier
  // messages keep coming in.
  const seen = new Set<string | undefined>();
  // The wheel acts on what lies under the pointer, so the pointer has to be over the conversation.
  await conversation.hover();
  await expect
    .poll(async () => {
      await page.mouse.wheel(0, -4000);
      seen.add(await conversation.getByTestId("user-message").first().innerText());
      return seen.size;
    })
    .toBeGreaterThan(6);
});

appTest(
  "a plan and a form are answered from the message field on, by keys alone",
  async ({ page, address, expect }) => {
    await page.goto(address);
    await page.getByRole("button", { name: /^newer-node/ }).click();
    const field = page.getByRole("textbox", { name: "Message agent..." });
    await field.fill("/trip ");
    await field.press("Enter");
    const approve = page.getByRole("button", { name: "Implement", exact: true });
    await approve.waitFor();
    await field.press("Tab");
    // The button may be some stops away from the field. The loop ends as soon as it has the focus,
    // or after five more presses, and Enter then goes to whatever is focused.
    for (let stops = 0; stops < 5 && !(await approve.evaluate((button) => button.matches(":focus"))); stops += 1)
      await page.keyboard.press("Tab");
    await page.keyboard.press("Enter");

    await page.getByRole("radio", { name: "Ana" }).waitFor();
    // Once the plan is answered, the focus is back in the message field, from where the next keys
    // lead into the form.
    await expect.poll(() => field.evaluate((element) => element.matches(":focus"))).toBe(true);
    // These keys enter the form and choose an answer, and the form then moves on to the second
    // question by itself.
    for (const key of ["ArrowUp", "Tab", "ArrowDown", "Space"]) await page.keyboard.press(key);
    await expect.poll(() => page.getByRole("tab", { selected: true, name: "Question 2 of 3" }).count()).toBe(1);
    for (const key of ["ArrowDown", "ArrowDown", "Space"]) await page.keyboard.press(key);
    await page.getByRole("textbox", { name: "What else should the list say?" }).waitFor();
    // No click comes before this, so the text field of the last question must have taken the
    // focus.
    await page.keyboard.type("Mind the tip");
    await page.keyboard.press("Enter");
    for (const answer of ["Boat: Ben", "Museum: Mara", "Note: Mind the tip"]) await page.getByText(answer).waitFor();
  },
);

appTest("a reader finds the place again whose panel had to make room for others", async ({ page, address, expect }) => {
  await page.goto(address);
  await page.getByRole("button", { name: /^newer-node/ }).click();
  await page.getByRole("textbox", { name: "Message agent..." }).fill("/handbook ");
  await page.keyboard.press("Enter");
  await page.getByText("That is all of it.").waitFor();
  const list = page.getByTestId("conversation").filter({ visible: true });
  const agent = page.getByRole("tab", { selected: true });
  // The label is kept because the tab is no longer the selected one after others are opened.
  const name = (await agent.getAttribute("aria-label"))!;
  await list.hover();
  for (let turn = 0; turn < 4; turn += 1) await page.mouse.wheel(0, -700);
  // A place is the first row that begins at or below the top of the list, and its distance from
  // there. With the list at 100 and the row at 130 that is 30, so a shift within the same row is
  // noticed too.
  const findPlace = () =>
    list.evaluate((element) => {
      const { top } = element.getBoundingClientRect();
      const rows = [...element.querySelectorAll<HTMLElement>("[data-history-row-id]")];
      const read = rows.find((row) => row.getBoundingClientRect().top >= top);
      return [read?.dataset["historyRowId"], Math.round(read!.getBoundingClientRect().top - top)];
    });
  // The wheel's scrolling may still be under way, and a place measured too early could not be
  // found again.
  await page.waitForTimeout(500);
  const place = await findPlace();
  for (let opened = 0; opened < 3; opened += 1) {
    await page.keyboard.press("Control+T");
    await page.getByTestId("workspace-new-tab-agent").filter({ visible: true }).click();
    // The panel for choosing has to be gone before the shortcut is pressed again, so that each
    // round opens a tab of its own.
    await page.getByTestId("workspace-new-tab-panel").filter({ visible: true }).waitFor({ state: "hidden" });
  }
  await page.getByRole("tab", { name }).click();
  await expect.poll(findPlace).toEqual(place);
});

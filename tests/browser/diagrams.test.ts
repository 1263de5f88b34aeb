/*
 * Draws diagrams from untrusted sources in the gallery and checks that they reach nothing outside
 * their frames. One test watches requests and dialogs while such sources are drawn, one runs code
 * inside a diagram's frame to see what it could get at, and the last opens a diagram over the
 * window and closes it by keyboard.
 */
import { galleryTest } from "./page-test.ts";

/**
 * Differs from the gallery's address, so a request to it stands out among those recorded.
 */
const elsewhere = "http://127.0.0.9";

/** Sources, each with a part of it that its drawing has too. */
const hostile = [
  // Markup in labels.
  [
    `flowchart LR
    a["<img src=${elsewhere} onerror=parent.postMessage(1)>"] --> b["</text></svg><script>alert(1)</script>"]`,
    "onerror=parent",
  ],
  // A picture from elsewhere.
  [
    `flowchart LR
    a@{ img: "${elsewhere}/a.png", label: "a", w: 60, h: 60 } --> b`,
    `${elsewhere}/a.png`,
  ],
  // A link.
  [
    `classDiagram
    class A
    link A "${elsewhere}" "tip"`,
    "<title>tip",
  ],
] as const;

/** Runs in a diagram's frame: the drawing itself still says what the stranger wrote. */
const readDrawing = () => decodeURIComponent(document.images[0]?.src ?? "");

galleryTest("a stranger's diagram is drawn, and asks for nothing", async ({ page, address, expect }) => {
  // Collects addresses and dialog messages in one list. An `alert(1)` would add "1", which starts
  // with neither the app's address nor "data:" and so would fail the last check.
  const asked: string[] = [];
  page.on("request", (request) => asked.push(request.url()));
  page.on("dialog", (dialog) => asked.push(dialog.message()));
  await page.goto(`${address}/rich-text`);
  const isDrawn = async (mark: string) => {
    // Asks all frames, the page's own included, because the position of the changed drawing is not
    // known here.
    const drawings = await Promise.all(page.frames().map((frame) => frame.evaluate(readDrawing)));
    return drawings.some((drawing) => drawing.includes(mark));
  };
  for (const [source, mark] of hostile) {
    await page.getByRole("textbox", { name: "Diagram source" }).fill(source);
    // Waits until this source is really drawn. Otherwise the next one could replace it before it
    // had a chance to ask for anything.
    await expect.poll(() => isDrawn(mark)).toBe(true);
  }
  expect(asked.filter((url) => !url.startsWith(address) && !url.startsWith("data:"))).toEqual([]);
});

galleryTest(
  "whatever could run beside a diagram would reach neither network nor app",
  async ({ browser, address, expect }) => {
    // A page of its own: the browser reports each refusal in the console.
    const page = await browser.newPage();
    await page.goto(`${address}/rich-text`);
    await page.locator("iframe").first().contentFrame().locator("img").waitFor();
    // The first frame is the page itself, so the second is a diagram's. It is there by now, as its
    // image has been awaited.
    const reached = await page.frames()[1]!.evaluate(async (url) => {
      const attempts = {
        network: () => fetch(url),
        app: () => parent.document.title,
        storage: () => localStorage.length,
        navigation: () => top!.location.assign(url),
      };
      // The async function turns an error thrown at once, as by reading the parent's document,
      // into a rejection like that of a failed fetch.
      const results = Object.entries(attempts).map(async ([name, attempt]) => {
        await attempt();
        return name;
      });
      // Keeps the names of the attempts that went through, so a failure says which way was open.
      return (await Promise.allSettled(results)).flatMap((result) =>
        result.status === "fulfilled" ? result.value : [],
      );
    }, address);
    expect(reached).toEqual([]);
    await page.close();
  },
);

galleryTest(
  "a diagram opens over the whole window with its source, and Escape closes it",
  async ({ page, address, expect }) => {
    await page.goto(`${address}/rich-text`);
    const diagram = page.getByRole("button", { name: "Diagram" }).first();
    await diagram.click();
    const viewer = page.getByRole("dialog", { name: "Diagram" });
    await viewer.getByRole("button", { name: "View source" }).click();
    await viewer.getByText("flowchart LR").waitFor();
    await viewer.getByRole("button", { name: "View diagram" }).click();
    // A press on the diagram must not take the keyboard along.
    await viewer.locator("iframe").contentFrame().locator("img").waitFor();
    await page.mouse.click(640, 400);
    await page.keyboard.press("Escape");
    await viewer.waitFor({ state: "detached" });
    // Closing has to give the focus back to the button that opened the viewer, or keyboard users
    // would lose their place.
    await expect.poll(() => diagram.evaluate((button) => button === document.activeElement)).toBe(true);
  },
);

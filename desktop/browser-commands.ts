import type { Frame } from "playwright-core";
import { isHttpUrl } from "../src/base/http-url.ts";
import { photographTab } from "./photograph-tab.ts";
import type { GuestGlobals } from "./webview-element.ts";

type Args = Readonly<Record<string, unknown>>;

/** With its content: an agent's host is another machine, and may not read the files of this one. */
interface UploadedFile {
  name: string;
  mimeType?: string;
  /** In base64. */
  data: string;
}

const timeout = 5000;
const word = (value: unknown) => (typeof value === "string" ? value : "");

/** What the agent means: by the reference that a snapshot gave, or by a selector. */
function find(frame: Frame, { ref, selector }: Args) {
  return frame.locator(ref ? `aria-ref=${word(ref)}` : word(selector) || "body").first();
}

/** Has the tab's element lead to another page, and waits for that. */
async function go(frame: Frame, order: "goBack" | "goForward" | "reload" | { src: string }): Promise<void> {
  if (typeof order === "object" && !isHttpUrl(order.src)) throw new Error(`Not a page's address: ${order.src}`);
  const element = await frame.frameElement();
  const arrival = frame.waitForNavigation({ timeout: 20_000 });
  arrival.catch(() => {}); // It may fail before anybody waits for it.
  const hasGone = await element.evaluate((owner, given) => {
    const view = (owner as HTMLElement).parentElement as unknown as HTMLElement & Record<string, () => unknown>;
    if (typeof given === "object") view.setAttribute("src", given.src);
    return typeof given === "object" || view[given]?.() !== false;
  }, order);
  if (!hasGone) throw new Error("There is no such page in this tab's history.");
  await arrival;
}

/**
 * What agents can do with a page, by the protocol's names. Most pages lie out of sight, where no pointer reaches them:
 * so their elements get the events.
 */
export const browserCommands: Record<string, (frame: Frame, args: Args) => Promise<object | void>> = {
  navigate: (frame, { url }) => go(frame, { src: word(url) }),
  back: (frame) => go(frame, "goBack"),
  forward: (frame) => go(frame, "goForward"),
  reload: (frame) => go(frame, "reload"),
  snapshot: async (frame) => ({ snapshot: await frame.locator("body").ariaSnapshot({ mode: "ai", timeout }) }),
  screenshot: async (frame) => ({ mimeType: "image/png", data: await photographTab(frame) }),
  click: (frame, args) => find(frame, args).dispatchEvent("click", undefined, { timeout }),
  hover: (frame, args) => find(frame, args).dispatchEvent("mouseover", undefined, { timeout }),
  async drag(frame, { from, to }) {
    const dataTransfer = await frame.evaluateHandle(() => new DataTransfer());
    const tell = (place: unknown, event: string) =>
      find(frame, place as Args).dispatchEvent(event, { dataTransfer }, { timeout });
    await tell(from, "dragstart");
    for (const event of ["dragenter", "dragover", "drop"]) await tell(to, event);
    await tell(from, "dragend");
  },
  upload: (frame, { files, ...args }) =>
    find(frame, args).setInputFiles(
      (files as UploadedFile[]).map(({ name, mimeType = "application/octet-stream", data }) => ({
        name,
        mimeType,
        buffer: Buffer.from(data, "base64"),
      })),
      { timeout },
    ),
  fill: (frame, args) => find(frame, args).fill(word(args["value"]), { timeout }),
  type: (frame, args) => find(frame, args).pressSequentially(word(args["text"]), { timeout }),
  keypress: (frame, args) => find(frame, args).press(word(args["key"]), { timeout }),
  select: async (frame, args) => ({ selected: await find(frame, args).selectOption(word(args["value"]), { timeout }) }),
  scroll: (frame, { x, y, ...args }) =>
    find(frame, args).evaluate((element, by) => element.ownerDocument.defaultView?.scrollBy(by), {
      left: Number(x ?? 0),
      top: Number(y ?? 0),
    }),
  wait: (frame, { text }) => frame.getByText(word(text)).first().waitFor({ timeout }),
  logs: async (frame) => ({ logs: await frame.evaluate(() => (globalThis as unknown as GuestGlobals).desktopLogs) }),
  evaluate: async (frame, { expression }) => ({ value: (await frame.evaluate(word(expression))) ?? null }),
};

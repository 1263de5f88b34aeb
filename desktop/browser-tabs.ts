/*
 * Carries news of the browser tabs' frames to the app's page, and carries out the calls that come
 * back from it. Requests and navigations in the window pass through one serial queue and reach the
 * page by desktopTellTab. Calls by name either note a tab's workspace and whether it is active, or
 * look up its frame and act there. The frame of a tab is sought anew by its browser id at each
 * such call, so none relies on a frame found earlier.
 */
import type { Frame, Page } from "playwright-core";
import { toErrorMessage } from "../src/base/error-message.ts";
import { isHttpUrl } from "../src/base/http-url.ts";
import { createSerialQueue } from "../src/base/serial-queue.ts";
import type { BrowserAutomationExecuteRequest } from "../src/protocol/browser-automation.ts";
import { browserCommands } from "./browser-commands.ts";
import { findBrowserId } from "./find-browser-id.ts";
import { photographTab, type Area } from "./photograph-tab.ts";
import { playWebviews, watchGuest, type WebviewGlobals } from "./webview-element.ts";

/**
 * The arguments of several calls in one shape. Each call reads just the fields it needs, and
 * nothing checks them at run time.
 */
interface TabCall {
  browserId: string;
  workspaceId: string;
  code: string;
  area?: Area;
}

/** The page was left before it had loaded. */
const aborted = -3;
/**
 * Goes with any failure whose text does not contain ABORTED. The text itself travels along as
 * errorDescription.
 */
const failed = -2;

/**
 * Plays the pages in the window's browser tabs, and drives them for agents. Gives back what carries out the calls by
 * which the app's page reaches it.
 */
export async function playBrowserTabs(page: Page, emit: (name: string, payload: unknown) => void) {
  /** By their ids: the workspaces of the tabs whose page the app has told of. */
  const workspaces = new Map<string, string>();
  const active = new Set<string>();
  // Frames that have asked for a new document since they last navigated. A navigation without such
  // a request, as by a hash or history.pushState, stays within the page.
  const loading = new Set<Frame>();
  const inTurn = createSerialQueue();

  // Only direct children of the main frame count. A frame nested inside a tab's page has the tab
  // as its parent, so its loading is not reported as the tab's.
  const isTab = (frame: Frame) => frame.parentFrame() === page.mainFrame();
  async function listFrames(): Promise<Map<string, Frame>> {
    const frames = page.frames().filter(isTab);
    // A frame that vanishes during the lookup counts as one without an id, instead of failing the
    // whole list.
    const ids = await Promise.all(frames.map((frame) => findBrowserId(frame).catch(() => null)));
    return new Map(frames.flatMap((frame, index) => (ids[index] ? [[ids[index], frame] as const] : [])));
  }
  async function findFrame(browserId: string): Promise<Frame> {
    const frame = (await listFrames()).get(browserId);
    // The mark is read by execute, which picks the error code from it.
    if (!frame) throw Object.assign(new Error(`No browser tab found for ID: ${browserId}`), { isMissing: true });
    return frame;
  }

  // evaluate hands over a single argument, so the three values travel as one tuple and are spread
  // in the page.
  const tellTab = (browserId: string, name: string, details: object) =>
    page.evaluate((news) => (globalThis as unknown as WebviewGlobals).desktopTellTab(...news), [
      browserId,
      name,
      details,
    ] as [string, string, object]);
  /** The app hears in the order in which things have happened. */
  function follow(frame: Frame, name: string, details: object = {}): void {
    if (!isTab(frame)) return;
    // The id is looked up asynchronously, so without the queue a quick lookup could let a later
    // event overtake an earlier one. The details were already taken when the event came.
    inTurn(async () => {
      const browserId = await findBrowserId(frame);
      if (browserId) await tellTab(browserId, name, details);
    }).catch(() => {}); // The page is gone.
  }
  page.on("request", (request) => {
    if (!request.isNavigationRequest()) return;
    loading.add(request.frame());
    follow(request.frame(), "did-start-loading");
  });
  page.on("requestfailed", (request) => {
    if (!request.isNavigationRequest()) return;
    const errorDescription = request.failure()?.errorText ?? "";
    // For example, "net::ERR_ABORTED" gives -3 and "net::ERR_NAME_NOT_RESOLVED" gives -2, as does
    // a failure without a text.
    const errorCode = errorDescription.includes("ABORTED") ? aborted : failed;
    follow(request.frame(), "did-fail-load", { errorCode, errorDescription });
  });
  page.on("framenavigated", (frame) => {
    // Asks and clears in one step, and before the address is checked, so that the mark does not
    // linger for a page that is not reported.
    const isNewPage = loading.delete(frame);
    const url = frame.url();
    if (isHttpUrl(url)) follow(frame, isNewPage ? "did-navigate" : "did-navigate-in-page", { url });
  });

  async function describeLoaded({ browserId }: TabCall): Promise<void> {
    const frame = await findFrame(browserId);
    if (isHttpUrl(frame.url())) {
      const { title, icon } = await frame.evaluate(() => ({
        title: document.title,
        icon: document.querySelector<HTMLLinkElement>("link[rel~=icon]")?.href,
      }));
      follow(frame, "page-title-updated", { title });
      follow(frame, "page-favicon-updated", { favicons: icon ? [icon] : [] });
    }
    // Comes for a page that is not http too. The queue puts it after the title and the icon.
    follow(frame, "did-stop-loading");
  }

  async function listTabs() {
    const frames = await listFrames();
    // Starts from the registered tabs and leaves out those whose frame is not there at the moment.
    const tabs = [...workspaces].flatMap(([browserId, workspaceId]) => {
      const frame = frames.get(browserId);
      return frame ? [{ browserId, workspaceId, url: frame.url(), isActive: active.has(browserId), frame }] : [];
    });
    // The frame serves to read the title and stays out of the answer.
    return Promise.all(tabs.map(async ({ frame, ...tab }) => ({ ...tab, title: await frame.title().catch(() => "") })));
  }

  async function perform({ command: { command, args } }: BrowserAutomationExecuteRequest): Promise<object> {
    if (command === "list_tabs") return { command, tabs: await listTabs() };
    // Looks at own properties only, so that a command called "constructor" finds nothing.
    const act = Object.hasOwn(browserCommands, command) ? browserCommands[command] : undefined;
    if (!act) throw Object.assign(new Error(`This window does not play "${command}".`), { isUnsupported: true });
    const browserId = "browserId" in args ? String(args["browserId"]) : "";
    const frame = await findFrame(browserId);
    const result = await act(frame, { ...args });
    // The address is read after the command has run, so navigate reports where it arrived. A
    // command without a result adds nothing here.
    return { command, browserId, url: frame.url(), ...result };
  }

  async function execute(request: BrowserAutomationExecuteRequest): Promise<object> {
    const { requestId } = request;
    try {
      return { requestId, ok: true, result: await perform(request) };
    } catch (failure) {
      // Marks set by findFrame and perform. Whatever else goes wrong, such as a timeout in
      // Playwright, ends as browser_action_failed.
      const { isMissing, isUnsupported } = failure as { isMissing?: boolean; isUnsupported?: boolean };
      const code = isMissing
        ? "browser_tab_not_found"
        : isUnsupported
          ? "browser_unsupported"
          : "browser_action_failed";
      return { requestId, ok: false, error: { code, message: toErrorMessage(failure), retryable: false } };
    }
  }

  await page.exposeBinding("desktopGuest", async ({ frame }, event: "focus" | "title" | "open", text?: string) => {
    const browserId = await findBrowserId(frame);
    if (!browserId) return;
    // Focus skips the queue, while a title waits behind earlier events. A request to open a page
    // goes out through emit.
    if (event === "focus") await tellTab(browserId, "focus", {});
    else if (event === "title") follow(frame, "page-title-updated", { title: text });
    else emit("browser-new-tab-request", { sourceBrowserId: browserId, url: text });
  });
  // Init scripts run in documents that load from now on, before the scripts of those documents.
  await page.addInitScript(playWebviews);
  await page.addInitScript(watchGuest);

  const calls: Record<string, (given: never) => unknown> = {
    register: ({ browserId, workspaceId }: TabCall) => void workspaces.set(browserId, workspaceId),
    unregister: ({ browserId }: TabCall) => void workspaces.delete(browserId),
    activate({ workspaceId, browserId }: TabCall) {
      // One active tab per workspace: with a and b in one and c in another, activating b clears a
      // and leaves c. Without a browserId, the workspace ends up with none.
      for (const [id, place] of workspaces) if (place === workspaceId) active.delete(id);
      if (browserId) active.add(browserId);
    },
    execute,
    // Another page may have come meanwhile, and tells of itself.
    loaded: (tab: TabCall) => describeLoaded(tab).catch(() => {}),
    run: async ({ browserId, code }: TabCall) => (await findFrame(browserId)).evaluate(code),
    photograph: async ({ browserId, area }: TabCall) =>
      `data:image/png;base64,${await photographTab(await findFrame(browserId), area)}`,
  };
  return (name: string, given: object): unknown => calls[name]?.(given as never);
}

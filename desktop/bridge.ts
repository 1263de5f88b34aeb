import type { Page } from "playwright-core";
import type { DesktopHost, DesktopWindow } from "../src/device/desktop-bridge.ts";
import { handOverBrowserKeys } from "./browser-keys.ts";
import { playBrowserTabs } from "./browser-tabs.ts";
import { playQuestions } from "./question-dialog.ts";
import { drawTrafficLights } from "./traffic-lights.ts";
import type { WebviewGlobals } from "./webview-element.ts";

type Listener = (event: unknown) => void;

type WindowOrder = "minimize" | "toggleMaximize" | "close";
type WindowState = "normal" | "minimized" | "maximized" | "fullscreen";

interface PageGlobals extends Pick<WebviewGlobals, "desktopTabs"> {
  desktop: DesktopHost;
  desktopCall: (command: string, args: unknown) => Promise<unknown>;
  desktopWindow: (order?: WindowOrder) => Promise<WindowState | undefined>;
  desktopAskForKeys: (policy: object) => Promise<void>;
  desktopEmit: (name: string, payload: unknown) => void;
}

/** Runs in the page, before its own code, and can therefore use nothing of this file. */
function putBridge(platform: DesktopHost["platform"]): void {
  if (self !== top) return;
  const page = globalThis as unknown as PageGlobals;
  const listeners = new Map<string, Set<Listener>>();
  page.desktopEmit = (name, payload) => {
    for (const listener of listeners.get(name) ?? []) listener({ payload });
  };
  const order = (name: WindowOrder) => async () => {
    await page.desktopWindow(name);
  };
  const desktopWindow: DesktopWindow = {
    isFullscreen: async () => (await page.desktopWindow()) === "fullscreen",
    isMaximized: async () => (await page.desktopWindow()) === "maximized",
    onResized(listener) {
      addEventListener("resize", listener);
      return () => removeEventListener("resize", listener);
    },
    minimize: order("minimize"),
    toggleMaximize: order("toggleMaximize"),
    close: order("close"),
  };
  page.desktop = {
    platform,
    invoke: (command, args) => page.desktopCall(command, args),
    events: {
      on(name, listener) {
        const those = listeners.get(name) ?? new Set();
        listeners.set(name, those.add(listener));
        return () => void those.delete(listener);
      },
    },
    editor: {
      listTargets: () => page.desktopCall("list_open_targets", undefined),
      openTarget: (input) => page.desktopCall("open_target", input),
    },
    // Without a sender: the page shows notifications itself, and then a click on one leads somewhere.
    notification: { isSupported: () => page.desktopCall("are_notifications_supported", undefined) },
    menu: { setCapturingShortcut: (isCapturing) => void page.desktopCall("rest_menu_keys", { isCapturing }) },
    agentNavigation: { ready: async () => undefined },
    getPendingOpenProject: () => page.desktopCall("take_pending_project", undefined),
    browser: {
      setShortcutPolicy: (policy) => page.desktopAskForKeys(policy),
      profilePartition: "persist:browser-tabs",
      registerAttachedBrowser: (tab) => page.desktopTabs("register", tab),
      unregisterWorkspaceBrowser: (browserId) => page.desktopTabs("unregister", { browserId }),
      setWorkspaceActiveBrowser: (tab) => void page.desktopTabs("activate", tab),
      executeAutomationCommand: (request) => page.desktopTabs("execute", request),
      clearProfile: () => page.desktopCall("clear_browser_data", undefined),
    },
    window: {
      getCurrentWindow: () => desktopWindow,
      openNew: (options) => page.desktopCall("open_window", options),
    },
  };
}

/** Does with a page's window what the page asks for, and tells how the window is now. */
async function orderWindow(page: Page, order?: Exclude<WindowOrder, "close">): Promise<WindowState> {
  const browser = await page.context().newCDPSession(page);
  try {
    const { windowId, bounds } = await browser.send("Browser.getWindowForTarget");
    const before = bounds.windowState ?? "normal";
    if (!order) return before;
    const windowState = order === "minimize" ? "minimized" : before === "maximized" ? "normal" : "maximized";
    await browser.send("Browser.setWindowBounds", { windowId, bounds: { windowState } });
    return windowState;
  } finally {
    await browser.detach();
  }
}

export interface BridgeOptions {
  platform?: DesktopHost["platform"] | undefined;
  /** Ends what the shell has started. The window shows that it is quitting, and closes after that. */
  quit?: () => Promise<void>;
}

/**
 * Gives a page the desktop shell's object; what it opens in other windows, and the pages in its frames, get none. Gives
 * back what tells the page of an event.
 */
export async function installBridge(
  page: Page,
  invoke: (command: string, args: unknown) => Promise<unknown>,
  { platform = process.platform as DesktopHost["platform"], quit }: BridgeOptions = {},
): Promise<(name: string, payload?: unknown) => void> {
  const emit = (name: string, payload?: unknown) => {
    page
      .evaluate(([event, value]) => (globalThis as unknown as PageGlobals).desktopEmit(event, value), [
        name,
        payload,
      ] as const)
      .catch(() => {}); // the page is gone, or is being loaded anew
  };
  async function close(): Promise<void> {
    emit("quitting");
    try {
      await quit?.();
    } finally {
      await page.close();
    }
  }
  const expose = (name: keyof PageGlobals, call: (...args: never[]) => unknown) =>
    page.exposeBinding(name, ({ frame }, ...args) => {
      if (frame !== page.mainFrame()) throw new Error("Only the app itself can ask the desktop shell.");
      return call(...(args as never[]));
    });
  await expose("desktopCall", invoke);
  await expose("desktopWindow", (order?: WindowOrder) => (order === "close" ? close() : orderWindow(page, order)));
  await expose("desktopAskForKeys", await handOverBrowserKeys(page, emit));
  await expose("desktopTabs", await playBrowserTabs(page, emit));
  await page.addInitScript(putBridge, platform);
  await page.addInitScript(playQuestions);
  if (platform === "darwin") await page.addInitScript(drawTrafficLights);
  return emit;
}

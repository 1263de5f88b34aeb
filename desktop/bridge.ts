import type { BrowserContext, Page } from "playwright-core";
import type { DesktopHost, DesktopWindow } from "../src/device/desktop-bridge.ts";
import { drawTrafficLights } from "./traffic-lights.ts";

type Listener = (event: unknown) => void;

type WindowOrder = "minimize" | "toggleMaximize" | "close";
type WindowState = "normal" | "minimized" | "maximized" | "fullscreen";

interface PageGlobals {
  desktop: DesktopHost;
  desktopCall: (command: string, args: unknown) => Promise<unknown>;
  desktopWindow: (order?: WindowOrder) => Promise<WindowState | undefined>;
  desktopEmit: (name: string, payload: unknown) => void;
}

/** Runs in the page, before its own code, and can therefore use nothing of this file. */
function putBridge(platform: DesktopHost["platform"]): void {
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
    agentNavigation: { ready: async () => undefined },
    getPendingOpenProject: () => page.desktopCall("take_pending_project", undefined),
    window: { getCurrentWindow: () => desktopWindow },
  };
}

/** Does with a page's window what the page asks for, and tells how the window is now. */
async function orderWindow(page: Page, order?: WindowOrder): Promise<WindowState | undefined> {
  if (order === "close") {
    await page.close();
    return;
  }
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

/** Gives every page of the context the desktop shell's object. Gives back what tells the pages of an event. */
export async function installBridge(
  context: BrowserContext,
  invoke: (command: string, args: unknown) => Promise<unknown>,
  platform = process.platform as DesktopHost["platform"],
): Promise<(name: string, payload: unknown) => void> {
  await context.exposeFunction("desktopCall", invoke);
  await context.exposeBinding("desktopWindow", ({ page }, order?: WindowOrder) => orderWindow(page, order));
  await context.addInitScript(putBridge, platform);
  if (platform === "darwin") await context.addInitScript(drawTrafficLights);
  return (name, payload) => {
    for (const page of context.pages()) {
      page
        .evaluate(([event, value]) => (globalThis as unknown as PageGlobals).desktopEmit(event, value), [
          name,
          payload,
        ] as const)
        .catch(() => {}); // the page is gone, or is being loaded anew
    }
  };
}

import type { BrowserContext } from "playwright-core";
import type { DesktopHost } from "../src/device/desktop-bridge.ts";

type Listener = (event: unknown) => void;

interface PageGlobals {
  desktop: DesktopHost;
  desktopCall: (command: string, args: unknown) => Promise<unknown>;
  desktopEmit: (name: string, payload: unknown) => void;
}

/** Runs in the page, before its own code, and can therefore use nothing of this file. */
function putBridge(platform: DesktopHost["platform"]): void {
  const page = globalThis as unknown as PageGlobals;
  const listeners = new Map<string, Set<Listener>>();
  page.desktopEmit = (name, payload) => {
    for (const listener of listeners.get(name) ?? []) listener({ payload });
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
    window: { getCurrentWindow: () => ({}) },
  };
}

/** Gives every page of the context the desktop shell's object. Gives back what tells the pages of an event. */
export async function installBridge(
  context: BrowserContext,
  invoke: (command: string, args: unknown) => Promise<unknown>,
  platform = process.platform as DesktopHost["platform"],
): Promise<(name: string, payload: unknown) => void> {
  await context.exposeFunction("desktopCall", invoke);
  await context.addInitScript(putBridge, platform);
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

import type { BackPressSource } from "./bottom-sheet-visibility";

/** What the browser is about to do to the page's history; older ones only say so afterwards. */
interface NavigateEvent extends Event {
  navigationType: string;
  /** The person did it, rather than the app. */
  userInitiated: boolean;
}

/** Takes one press of Android's back button before the browser does. */
interface CloseWatcher extends EventTarget {
  destroy(): void;
}

const { navigation, CloseWatcher } = globalThis as {
  navigation?: EventTarget;
  CloseWatcher?: new () => CloseWatcher;
};
// Elsewhere it takes the Escape key, which has its own way through what is open.
const isAndroid = /Android/.test(navigator.userAgent);

/** The newest comes last. */
const handlers: (() => boolean)[] = [];

/** Whatever opened last takes the press, and leaves the page where it is. */
function offerPress(event: Event): void {
  const { navigationType, userInitiated, cancelable } = event as NavigateEvent;
  if (navigationType !== "traverse" || !userInitiated || !cancelable) return;
  if (handlers.findLast((handle) => handle())) event.preventDefault();
}

/** The page has moved on already, and nothing that lay over it should stay. */
function closeAll(): void {
  for (const handle of handlers.toReversed()) handle();
}

let watcher: CloseWatcher | undefined;

/** Without it the button closes the tab where the app was opened by a link: no other page of it is there to go back to. */
function watchButton(): void {
  if (!CloseWatcher || !isAndroid || watcher) return;
  watcher = new CloseWatcher();
  watcher.addEventListener("close", () => {
    watcher = undefined;
    handlers.findLast((handle) => handle());
    if (handlers.length > 0) watchButton();
  });
}

/** The browser's own buttons. A press that is taken leaves the page where it is, if the browser lets it. */
export const systemBackPress: BackPressSource | undefined = {
  subscribe(handler) {
    if (handlers.length === 0) {
      navigation?.addEventListener("navigate", offerPress);
      window.addEventListener("popstate", closeAll);
    }
    handlers.push(handler);
    watchButton();
    return () => {
      handlers.splice(handlers.indexOf(handler), 1);
      if (handlers.length > 0) return;
      navigation?.removeEventListener("navigate", offerPress);
      window.removeEventListener("popstate", closeAll);
      watcher?.destroy();
      watcher = undefined;
    };
  },
};

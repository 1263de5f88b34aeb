import type { BackPressSource } from "./bottom-sheet-visibility";

/** What the browser is about to do to the page's history; older ones only say so afterwards. */
interface NavigateEvent extends Event {
  navigationType: string;
  /** The person did it, rather than the app. */
  userInitiated: boolean;
}

const { navigation } = globalThis as { navigation?: EventTarget };

/** The browser's own buttons. A press that is taken leaves the page where it is, if the browser lets it. */
export const systemBackPress: BackPressSource | undefined = {
  subscribe(handler) {
    const listeners = new AbortController();
    const { signal } = listeners;
    navigation?.addEventListener(
      "navigate",
      (event) => {
        const { navigationType, userInitiated, cancelable } = event as NavigateEvent;
        if (navigationType === "traverse" && userInitiated && cancelable && handler()) event.preventDefault();
      },
      { signal },
    );
    window.addEventListener("popstate", () => void handler(), { signal });
    return () => listeners.abort();
  },
};

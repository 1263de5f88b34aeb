import { readUrl } from "@/base/read-url";
import { i18n } from "@/i18n/i18n";
import type { BrowserPatch } from "./browser-records";
import { getBrowserRecord, getBrowserStore } from "./browser-store";
import { isLoadableUrl } from "./browser-url";
import type { WebviewElement } from "./webview-element";

interface PageEvent extends Event {
  url?: string;
  title?: string;
  favicons?: string[];
  isMainFrame?: boolean;
  errorCode?: number;
  errorDescription?: string;
}

/** The page was left before it had loaded. */
const ABORTED = -3;

/** Loads an address, or says why it is not to be loaded. The record keeps the address either way. */
export function loadPage(browserId: string, view: WebviewElement, url: string): void {
  const isLoadable = isLoadableUrl(url);
  view.setAttribute("src", isLoadable ? url : "about:blank");
  if (isLoadable) return;
  const address = readUrl(url);
  const lastError = address
    ? i18n.t("workspace.browser.errors.unsupportedProtocol", { protocol: address.protocol })
    : i18n.t("workspace.browser.errors.invalidUrl");
  getBrowserStore().getState().updateBrowser(browserId, { lastError });
}

/** The shell's own word says why, but not what has happened. */
function describeFailure(reason: string | undefined): string {
  return [i18n.t("workspace.browser.errors.failedToLoad"), reason].filter(Boolean).join(": ");
}

function readHistory(view: WebviewElement): BrowserPatch {
  try {
    return { canGoBack: view.canGoBack?.() ?? false, canGoForward: view.canGoForward?.() ?? false };
  } catch {
    return {}; // The page is not there yet.
  }
}

/** Keeps the browser's record true to its page, also while no pane shows it. */
export function followPage(browserId: string, view: WebviewElement): void {
  function follow(name: string, read: (event: PageEvent) => BrowserPatch | null): void {
    view.addEventListener(name, (event) => {
      const record = getBrowserRecord(browserId);
      // In place of an address that is not loaded there is an empty page, of which there is nothing to tell.
      if (!record || !isLoadableUrl(record.url)) return;
      const patch = read(event);
      if (patch) getBrowserStore().getState().updateBrowser(browserId, patch);
    });
  }
  follow("did-start-loading", () => ({ isLoading: true, lastError: null }));
  follow("did-stop-loading", () => ({ isLoading: false, ...readHistory(view) }));
  follow("did-navigate", ({ url }) => (url ? { url, faviconUrl: null, ...readHistory(view) } : null));
  follow("did-navigate-in-page", ({ url, isMainFrame }) =>
    url && isMainFrame !== false ? { url, ...readHistory(view) } : null,
  );
  follow("page-title-updated", ({ title = "" }) => ({ title }));
  follow("page-favicon-updated", ({ favicons = [] }) => ({
    faviconUrl: favicons.find((url) => /^(https?:|data:image\/)/.test(url)) ?? null,
  }));
  follow("did-fail-load", ({ errorCode, errorDescription, isMainFrame }) =>
    errorCode === ABORTED || isMainFrame === false
      ? null
      : { isLoading: false, lastError: describeFailure(errorDescription) },
  );
}

import { isHttpUrl } from "@/base/http-url";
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
/** Of what a page may say of itself. It is kept on the device, whose little room is for drafts and settings too. */
const LONGEST_TITLE = 500;
const LONGEST_ADDRESS = 20_000;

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

/** What a page has made by itself has an address that cannot be loaded again: then the one it came from stays. */
function readAddress(url: string): BrowserPatch {
  return isLoadableUrl(url) && url.length <= LONGEST_ADDRESS ? { url } : {};
}

/** Keeps the browser's record true to its page, also while no pane shows it. */
export function followPage(browserId: string, view: WebviewElement): void {
  function follow(name: string, read: (event: PageEvent) => BrowserPatch | null): void {
    view.addEventListener(name, (event) => {
      const record = getBrowserRecord(browserId);
      if (!record) return;
      const { url = "" } = event as PageEvent;
      // In place of an address that is not loaded there is an empty page, of which only the way back is of interest.
      const isStandIn = !isLoadableUrl(record.url) && !isHttpUrl(url);
      const patch = isStandIn ? readHistory(view) : read(event);
      if (patch) getBrowserStore().getState().updateBrowser(browserId, patch);
    });
  }
  follow("did-start-loading", () => ({ isLoading: true, lastError: null }));
  follow("did-stop-loading", () => ({ isLoading: false, ...readHistory(view) }));
  follow("did-navigate", ({ url }) =>
    url ? { ...readAddress(url), faviconUrl: null, lastError: null, ...readHistory(view) } : null,
  );
  follow("did-navigate-in-page", ({ url, isMainFrame }) =>
    url && isMainFrame !== false ? { ...readAddress(url), ...readHistory(view) } : null,
  );
  follow("page-title-updated", ({ title = "" }) => ({ title: title.slice(0, LONGEST_TITLE) }));
  follow("page-favicon-updated", ({ favicons = [] }) => ({
    faviconUrl: favicons.find((url) => url.length <= LONGEST_ADDRESS && /^(https?:|data:image\/)/.test(url)) ?? null,
  }));
  follow("did-fail-load", ({ errorCode, errorDescription, isMainFrame }) =>
    errorCode === ABORTED || isMainFrame === false
      ? null
      : { isLoading: false, lastError: describeFailure(errorDescription) },
  );
}

import { getDesktopHost, type DesktopBrowserHost } from "@/device/desktop-bridge";
import type { BrowserViewport } from "./browser-records";
import { followPage, loadPage } from "./follow-page";
import type { WebviewElement } from "./webview-element";

// A page that is moved to another parent loads anew. So each one enters a box of its own once, in a layer over the app,
// and from then on only the box is moved: over a pane, or into the corner while no pane shows it.

interface Size {
  width: number;
  height: number;
}
type AttachedBrowserHost = Required<Pick<DesktopBrowserHost, "profilePartition" | "registerAttachedBrowser">>;
/** Something with a place on the screen. */
export type Placed = Pick<Element, "getBoundingClientRect">;

const HOST_ID = "ruvak-browser-resident-webviews";
/** Above the app, and below its menus and dialogs. */
const BROWSER_PLANE = 1;
const DEFAULT_SIZE: Size = { width: 1280, height: 800 };

const views = new Map<string, WebviewElement>();
const surfaces = new Map<string, HTMLElement>();
const sizes = new Map<string, Size>();

const hasDocument = () => typeof document !== "undefined";
const toPixels = (length: number) => Math.max(1, Math.round(length));

function fetchHost(): HTMLElement {
  const host = document.getElementById(HOST_ID) ?? document.createElement("div");
  host.id = HOST_ID;
  host.style.cssText = `position: fixed; left: 0; top: 0; width: 100vw; height: 100vh; overflow: visible; opacity: 1; visibility: visible; pointer-events: none; z-index: ${BROWSER_PLANE};`;
  if (host.isConnected) return host;
  document.body.append(host);
  // In the middle of a drag that began in the app, a page would swallow the pointer that moves over it.
  const yieldPointer = ({ type, target }: PointerEvent) =>
    void (host.inert = type === "pointerdown" && !host.contains(target as Node));
  for (const type of ["pointerdown", "pointerup", "pointercancel"] as const)
    addEventListener(type, yieldPointer, { capture: true });
  return host;
}

/** For what the app draws in its panes, below the pages. Gives back what makes them opaque again. */
export function showThroughPages(): () => void {
  const host = document.getElementById(HOST_ID);
  const setOpacity = (opacity: string) => () => {
    if (host) host.style.opacity = opacity;
  };
  setOpacity("0.4")();
  return setOpacity("1");
}

/** Hidden or transparent, a page would stop painting, and agents would photograph nothing. */
function parkSurface(surface: HTMLElement): void {
  surface.style.cssText =
    "position: fixed; left: 0; top: 0; width: 1px; height: 1px; overflow: hidden; opacity: 1; visibility: visible; pointer-events: none;";
  surface.setAttribute("aria-hidden", "true");
}

function fetchSurface(browserId: string): HTMLElement {
  const known = surfaces.get(browserId);
  if (known?.isConnected) return known;
  const surface = document.createElement("div");
  surface.setAttribute("data-ruvak-browser-surface", browserId);
  parkSurface(surface);
  fetchHost().append(surface);
  surfaces.set(browserId, surface);
  return surface;
}

function styleView(view: HTMLElement, { width, height }: Size, place: string): void {
  view.style.cssText = `flex: 0 0 auto; width: ${width}px; height: ${height}px; border: 0; background: transparent; position: absolute; ${place}`;
}

function placeAsResident(browserId: string, view: HTMLElement): void {
  const size = sizes.get(browserId) ?? DEFAULT_SIZE;
  styleView(view, size, "display: inline-flex; left: 0; top: 0; margin-top: 0; z-index: 0;");
}

function findView(browserId: string): WebviewElement | null {
  const marked = [...document.querySelectorAll<WebviewElement>("[data-ruvak-browser-id]")];
  return marked.find((view) => view.getAttribute("data-ruvak-browser-id") === browserId) ?? null;
}

function findAttachedBrowserHost(): AttachedBrowserHost | null {
  const { profilePartition, registerAttachedBrowser } = getDesktopHost()?.browser ?? {};
  if (!profilePartition?.startsWith("persist:") || !registerAttachedBrowser) return null;
  return { profilePartition, registerAttachedBrowser };
}

/** Only in a desktop window, and not in every one. */
export function canShowPages(): boolean {
  return hasDocument() && findAttachedBrowserHost() !== null;
}

export interface BrowserPage {
  browserId: string;
  workspaceId: string;
  url: string;
}

function createView({ browserId, workspaceId, url }: BrowserPage): WebviewElement {
  const host = findAttachedBrowserHost();
  if (!host) throw new Error("The desktop app offers no profile for browser tabs.");
  const view = document.createElement("webview") as WebviewElement;
  view.setAttribute("data-ruvak-browser-id", browserId);
  view.setAttribute("partition", host.profilePartition);
  // The shell turns a pop-up into a request for a new tab.
  view.setAttribute("allowpopups", "true");
  view.setAttribute("webpreferences", "spellcheck=no");
  view.setAttribute("autosize", "on");
  view.addEventListener("did-attach", () => {
    const webContentsId = view.getWebContentsId?.();
    if (webContentsId === undefined) return;
    host
      .registerAttachedBrowser({ browserId, workspaceId, webContentsId })
      .catch((error: unknown) => console.error("[browser-webview] attached registration failed", error));
  });
  followPage(browserId, view);
  loadPage(browserId, view, url);
  return view;
}

/** The browser's page, which begins to load if it is not there yet. Null where there is no document. */
export function ensureResidentBrowserWebview(page: BrowserPage): WebviewElement | null {
  const browserId = page.browserId.trim();
  if (!browserId || !hasDocument()) return null;
  const known = views.get(browserId);
  const found = known?.isConnected ? known : findView(browserId);
  if (found && found !== known) return found;
  const view = found ?? createView({ ...page, browserId });
  releaseResidentBrowserWebview(browserId, view);
  return view;
}

/** Takes the page off the screen and lets it live on. */
export function releaseResidentBrowserWebview(browserId: string, view: WebviewElement): void {
  const id = browserId.trim();
  if (!id) return view.remove();
  if (!hasDocument()) return;
  views.set(id, view);
  placeAsResident(id, view);
  const surface = fetchSurface(id);
  parkSurface(surface);
  if (view.parentElement !== surface) surface.append(view);
}

/** Shows the page over the target, as far as that lies within the clip. */
export function presentBrowserWebview(
  browserId: string,
  view: WebviewElement,
  target: Placed,
  clip: Placed,
  viewport: BrowserViewport,
): void {
  const id = browserId.trim();
  if (!id || !hasDocument()) return;
  const surface = fetchSurface(id);
  if (view.parentElement !== surface) surface.append(view);
  const [whole, frame] = [target.getBoundingClientRect(), clip.getBoundingClientRect()];
  const left = Math.ceil(Math.max(whole.left, frame.left));
  const top = Math.ceil(Math.max(whole.top, frame.top));
  const width = Math.max(0, Math.floor(Math.min(whole.right, frame.right)) - left);
  const height = Math.max(0, Math.floor(Math.min(whole.bottom, frame.bottom)) - top);
  const pointer = width > 0 && height > 0 ? "auto" : "none";
  surface.style.cssText = `position: fixed; left: ${left}px; top: ${top}px; width: ${width}px; height: ${height}px; overflow: hidden; opacity: 1; visibility: visible; display: flex; pointer-events: ${pointer};`;
  surface.removeAttribute("aria-hidden");
  const size = viewport.mode === "fixed" ? viewport : whole;
  const offset = `left: ${Math.round(whole.left - left)}px; top: ${Math.round(whole.top - top)}px;`;
  styleView(view, { width: toPixels(size.width), height: toPixels(size.height) }, `display: flex; ${offset}`);
}

/** Gives the size as it was taken, or null for one that no page can have. */
export function rememberBrowserWebviewSize({ browserId, width, height }: Size & { browserId: string }): Size | null {
  const id = browserId.trim();
  if (!id || !(width > 0 && height > 0)) return null;
  const size = { width: toPixels(width), height: toPixels(height) };
  sizes.set(id, size);
  return size;
}

/** Can be called before the page is there. */
export function resizeResidentBrowserWebview(request: Size & { browserId: string }): Size | null {
  const size = rememberBrowserWebviewSize(request);
  const view = size && getResidentBrowserWebview(request.browserId);
  if (view) Object.assign(view.style, { width: `${size.width}px`, height: `${size.height}px` });
  return size;
}

export function getResidentBrowserWebview(browserId: string): WebviewElement | null {
  const id = browserId.trim();
  if (!id || !hasDocument()) return null;
  const known = views.get(id);
  return known?.isConnected ? known : findView(id);
}

/** Ends the page. */
export function removeResidentBrowserWebview(browserId: string): void {
  const id = browserId.trim();
  if (!id) return;
  getResidentBrowserWebview(id)?.remove();
  surfaces.get(id)?.remove();
  for (const known of [views, surfaces, sizes]) known.delete(id);
}

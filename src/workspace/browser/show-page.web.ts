import type { BrowserViewport } from "./browser-records";
import {
  presentBrowserWebview,
  releaseResidentBrowserWebview,
  rememberBrowserWebviewSize,
  type Placed,
} from "./resident-webviews";
import type { WebviewElement } from "./webview-element";

interface ShownPage {
  browserId: string;
  view: WebviewElement;
  target: HTMLElement;
  /** Scrolls the target when that is larger. */
  scroller: HTMLElement;
  getViewport: () => BrowserViewport;
}

/** Keeps a page over its place in a pane, wherever that moves, and parks it while the place is hidden. */
export function showPage({ browserId, view, target, scroller, getViewport }: ShownPage): () => void {
  let frame = 0;
  let shown = "";
  const clip: Placed = {
    getBoundingClientRect() {
      const { left, top } = scroller.getBoundingClientRect();
      return new DOMRect(left, top, scroller.clientWidth, scroller.clientHeight); // leaves the scroll bars free
    },
  };

  // Nothing tells of an element that has moved without changing its size.
  function follow(): void {
    frame = requestAnimationFrame(follow);
    const viewport = getViewport();
    const next = JSON.stringify([target.getBoundingClientRect(), clip.getBoundingClientRect(), viewport]);
    if (next === shown) return;
    shown = next;
    presentBrowserWebview(browserId, view, target, clip, viewport);
  }

  function park(): void {
    cancelAnimationFrame(frame);
    frame = 0;
    shown = "";
    if (!view.isConnected) return; // Its tab was closed.
    const viewport = getViewport();
    if (viewport.mode === "fixed") rememberBrowserWebviewSize({ browserId, ...viewport });
    releaseResidentBrowserWebview(browserId, view);
  }

  const observer = new IntersectionObserver((entries) => {
    const isVisible = entries.at(-1)?.isIntersecting ?? false;
    if (!isVisible) park();
    else if (frame === 0) follow();
  });
  observer.observe(scroller);
  return () => {
    observer.disconnect();
    park();
  };
}

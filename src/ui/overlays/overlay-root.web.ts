let root: HTMLElement | undefined;

/** The element of the page that holds all overlays, above the app. Where it is empty, the pointer passes through. */
export function getOverlayRoot(): HTMLElement {
  if (!root?.isConnected) {
    root = document.createElement("div");
    root.id = "overlays";
    root.style.cssText = "position: fixed; inset: 0; z-index: 1000; pointer-events: none; display: flex;";
    document.body.append(root);
  }
  return root;
}

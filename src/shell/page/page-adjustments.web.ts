import { useEffect } from "react";
import { ResponderTouchHistoryStore } from "react-native-web/dist/modules/useResponderEvents/ResponderTouchHistoryStore";

const wide = "width=device-width, initial-scale=1, viewport-fit=cover";
const compact = "width=device-width, initial-scale=1, maximum-scale=1, user-scalable=no, viewport-fit=cover";

/** On a phone-sized page a pinch would move the app's bars out of sight. Gives back what undoes it. */
function setViewport(content: string): () => void {
  const found = document.querySelector<HTMLMetaElement>('meta[name="viewport"]');
  const meta = found ?? document.createElement("meta");
  const before = meta.getAttribute("content");
  // What the page itself says of the keyboard stays.
  const [keyboard = ""] = /, *interactive-widget=[\w-]+/.exec(before ?? "") ?? [];
  meta.name = "viewport";
  meta.content = content + keyboard;
  if (!found) document.head.append(meta);
  return () => {
    if (!found) meta.remove();
    else if (before !== null) meta.content = before;
  };
}

export function useCompactWebViewportZoomLock(isCompact: boolean): void {
  useEffect(() => setViewport(isCompact ? compact : wide), [isCompact]);
}

/** Thin scroll bars that suit every theme. Gives back what takes them away. */
export function installWebScrollbarStyles(): () => void {
  const style = document.createElement("style");
  style.textContent = "* { scrollbar-width: thin; scrollbar-color: rgb(128 128 128 / 40%) transparent; }";
  document.head.append(style);
  return () => style.remove();
}

function refuseFiles(event: DragEvent): void {
  const { dataTransfer, defaultPrevented } = event;
  if (defaultPrevented || !dataTransfer?.types.includes("Files")) return;
  event.preventDefault();
  dataTransfer.dropEffect = "none";
}

/**
 * Browsers open a file that is dropped where nothing takes it, and the app would be gone. The returned function ends
 * this protection.
 */
export function keepPageFromDroppedFiles(): () => void {
  const listeners = new AbortController();
  for (const type of ["dragover", "drop"] as const)
    window.addEventListener(type, refuseFiles, { signal: listeners.signal });
  return () => listeners.abort();
}

/** Where people paste with the middle button on purpose: terminals, editors and fields. */
const pasteTargets = '.xterm, [contenteditable="true"], textarea, input';

function keepSelectionOut(event: MouseEvent): void {
  const { target, button } = event;
  if (button === 1 && target instanceof Element && !target.closest(pasteTargets)) event.preventDefault();
}

/**
 * On Linux a click with the middle button pastes the text that was selected last into whatever has the focus, wherever the
 * click is: closing a tab would write into the open file. The returned function ends this protection.
 */
export function keepMiddleClicksFromPasting(): () => void {
  const listeners = new AbortController();
  window.addEventListener("mouseup", keepSelectionOut, { signal: listeners.signal, capture: true });
  return () => listeners.abort();
}

/**
 * React Native for the web records the presses of the first mouse button alone, but then looks for the press behind every
 * release, and warns when it finds none. Only what was pressed is released here. Gives back what undoes it.
 */
export function recordReleasesOfPressesOnly(): () => void {
  const { prototype } = ResponderTouchHistoryStore;
  const { recordTouchTrack } = prototype;
  prototype.recordTouchTrack = function recordIfPressed(type, event) {
    const { touchBank } = this.touchHistory;
    const isPress = type === "mousedown" || type === "touchstart";
    if (isPress || event.changedTouches.every(({ identifier }) => touchBank[identifier]))
      recordTouchTrack.call(this, type, event);
  };
  return () => {
    prototype.recordTouchTrack = recordTouchTrack;
  };
}

/**
 * Changes nothing on a phone, but hands back functions to undo it where the web does, so that
 * callers need not ask for the platform.
 */
export function useCompactWebViewportZoomLock(_isCompact: boolean): void {}

export function installWebScrollbarStyles(): () => void {
  return () => {};
}

export function keepPageFromDroppedFiles(): () => void {
  return () => {};
}

export function keepMiddleClicksFromPasting(): () => void {
  return () => {};
}

export function recordReleasesOfPressesOnly(): () => void {
  return () => {};
}

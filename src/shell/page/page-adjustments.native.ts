export function useCompactWebViewportZoomLock(_isCompact: boolean): void {}

export function installWebScrollbarStyles(): () => void {
  return () => {};
}

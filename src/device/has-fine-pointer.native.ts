/**
 * Answers false without asking the device, and causes no render.
 */
export function useHasFinePointer(): boolean {
  return false;
}

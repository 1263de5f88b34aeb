/*
 * Steps a fake clock through the 150 ms badge delay, on a fresh store for each test, so that
 * nothing held or pending carries over.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createKeyboardShortcutsStore } from "./keyboard-shortcuts-store";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test("badges come when a modifier is held for a while, and go with the last one", () => {
  const store = createKeyboardShortcutsStore();
  const { setAltDown, setCmdOrCtrlDown, resetModifiers } = store.getState();
  const after = (time: number) => {
    vi.advanceTimersByTime(time);
    return store.getState().showShortcutBadges;
  };
  setAltDown(true);
  expect(after(140)).toBe(false);
  setAltDown(false);
  expect(after(200)).toBe(false);
  setAltDown(true);
  after(100);
  setAltDown(true); // The key repeats.
  // 100 and 50 make up the 150 ms only because the repeat left the running timer alone.
  expect(after(50)).toBe(true);
  setCmdOrCtrlDown(true);
  setAltDown(false);
  expect(after(0)).toBe(true);
  resetModifiers();
  expect(after(0)).toBe(false);
  // Pressing the second key and releasing the first each started the timer anew; the reset must
  // clear it, or the badges would come back.
  expect(after(200)).toBe(false);
});

test("the command center forgets its scope when it closes", () => {
  const store = createKeyboardShortcutsStore();
  const { setCommandCenterOpen } = store.getState();
  setCommandCenterOpen(true, "files");
  expect(store.getState().commandCenterScope).toBe("files");
  setCommandCenterOpen(false, "files");
  expect(store.getState().commandCenterScope).toBeNull();
});

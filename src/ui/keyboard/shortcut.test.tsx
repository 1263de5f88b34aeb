/*
 * Draws shortcuts and compares their plain text, under a faked window width and faked browser
 * identity. The spies are undone after each test, so each sets the width it needs before it draws.
 */
import { render } from "@testing-library/react";
import type { ReactElement } from "react";
import { Dimensions } from "react-native";
import { afterEach, expect, test, vi } from "vitest";
import "../register-themes";
import { Shortcut } from "./shortcut";

afterEach(() => void vi.restoreAllMocks());

function resize(width: number) {
  vi.spyOn(Dimensions, "get").mockReturnValue({ width, height: 800, scale: 1, fontScale: 1 });
}

const text = (shortcut: ReactElement) => render(shortcut).container.textContent;

test("draws each step, and nothing without keys to press or a keyboard to press them on", () => {
  resize(1200);
  expect(text(<Shortcut keys={["mod", "k"]} />)).toBe("Ctrl+K");
  expect(text(<Shortcut chord={[["mod", "k"], ["b"]]} keys={["a"]} />)).toBe("Ctrl+KB");
  expect(text(<Shortcut chord={null} keys={["a"]} />)).toBe("A");
  // An empty chord still counts as given, so the keys don't step in for it as they do for null.
  expect(text(<Shortcut chord={[]} keys={["a"]} />)).toBe("");
  // One step without keys voids the whole chord, not just that step.
  expect(text(<Shortcut chord={[["a"], []]} />)).toBe("");
  resize(400);
  expect(text(<Shortcut keys={["a"]} />)).toBe("");
});

// Either source is enough for Mac names: in the second row only the platform speaks for them.
test.each([
  ["Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7)", "", "⌘K"],
  ["Mozilla/5.0 (X11; Linux x86_64)", "iPad", "⌘K"],
  ["Mozilla/5.0 (Windows NT 10.0; Win64; x64)", "Win32", "Ctrl+K"],
])("in the browser %s on %s, mod and K are %s", (userAgent, platform, written) => {
  resize(1200);
  vi.spyOn(navigator, "userAgent", "get").mockReturnValue(userAgent);
  vi.spyOn(navigator, "platform", "get").mockReturnValue(platform);
  expect(text(<Shortcut keys={["mod", "k"]} />)).toBe(written);
});

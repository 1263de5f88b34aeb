/*
 * Checks the layout rules of the window as tables of plain numbers and flags, without rendering
 * anything. The three functions under test keep no state, so the rows do not depend on their
 * order.
 */
import { expect, test } from "vitest";
import {
  canDesktopAppSidebarShare,
  resolveDesktopAppChromeLayout,
  resolveDesktopSidebarWidth,
} from "./desktop-app-chrome-layout";

// In 900 px the middle keeps 400, so a wish for 600 gets 500. In 560 px only 160 would be left,
// and the lower limit of 200 wins over the middle's share.
test.each([
  [1440, 320, 320],
  [900, 600, 500],
  [560, 320, 200],
  [1440, 100, 200],
  [1440, 800, 600],
])("in a window of %i a sidebar that wants %i gets %i", (viewportWidth, requestedWidth, width) => {
  expect(resolveDesktopSidebarWidth({ viewportWidth, requestedWidth })).toBe(width);
});

test("the settings have the window alone until the sidebar leaves them enough", () => {
  const wishes = { requestedSidebarWidth: 320, contentMinimumWidth: 720 };
  // 1039 - 320 = 719 is one short of 720; at 1040 the remainder is exactly 720, which is enough.
  const answers = [1039, 1040].map((viewportWidth) => canDesktopAppSidebarShare({ viewportWidth, ...wishes }));
  expect(answers).toEqual([false, true]);
});

test.each([
  ["sidebar below the lights", true, true, true, ["top-left", "top-right", "window"]],
  ["lights, no sidebar", false, true, true, ["none", "both", "window"]],
  ["sidebar, no lights", true, false, true, ["none", "both", "content"]],
  ["focus mode", false, true, false, ["none", "both", "none"]],
])("%s", (_, desktopSidebarRendered, hasTopLeftWindowControls, sidebarControlsEnabled, expected) => {
  const layout = resolveDesktopAppChromeLayout({
    desktopSidebarRendered,
    hasTopLeftWindowControls,
    sidebarControlsEnabled,
  });
  expect([layout.sidebarCorners, layout.contentCorners, layout.sidebarToggleOwner]).toEqual(expected);
});

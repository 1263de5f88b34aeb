/*
 * Runs the page's adjustments and the hook for its icon against a real document, and checks both
 * what they do and that they can be undone. The hook's two sources are replaced by one shared
 * object, which the first test changes between renders. The other tests install an adjustment,
 * fire events at elements and look at whether the default action was prevented. Each adjustment
 * changes the window, the head or a library's prototype, so a test that leaves one in place can
 * disturb those after it.
 */
import { createEvent, fireEvent, render, renderHook } from "@testing-library/react";
import { Pressable } from "react-native";
import { expect, test, vi } from "vitest";
import type { DesktopHost } from "@/device/desktop-bridge";
import type { useAggregatedAgents } from "@/host-runtime/across-hosts/use-aggregated-agents";
import {
  keepMiddleClicksFromPasting,
  keepPageFromDroppedFiles,
  recordReleasesOfPressesOnly,
  useCompactWebViewportZoomLock,
} from "./page-adjustments";
import { useFaviconStatus } from "./use-favicon-status";

type Agents = ReturnType<typeof useAggregatedAgents>["agents"];
/**
 * Mock factories are lifted above the imports, so what they use has to be hoisted with them. The
 * hook reads this object anew at each render: a test sets a field and then renders again.
 */
const shown = vi.hoisted(() => ({ agents: [] as unknown, statuses: [] as string[] }));
vi.mock("@/host-runtime/across-hosts/use-aggregated-agents", () => ({ useAggregatedAgents: () => shown }));
vi.mock("@/replica/workspace/use-workspaces", () => ({ useWorkspaceStatusesForBadges: () => shown.statuses }));

const icon = () => document.querySelector('link[rel="icon"]')?.getAttribute("href");
/**
 * Undefined when the page has no such tag, which the tests tell apart from a tag with other
 * content.
 */
const viewport = () => document.querySelector('meta[name="viewport"]')?.getAttribute("content");
const agent = { status: "idle", requiresAttention: false, pendingPermissionCount: 0 } as Agents[number];

test("the page's icon and the dock say what the agents do", () => {
  const setBadgeCount = vi.fn<(count?: number) => Promise<void>>(async () => {});
  const desktop: DesktopHost = { platform: "darwin", window: { getCurrentWindow: () => ({ setBadgeCount }) } };
  vi.stubGlobal("desktop", desktop);
  // No match for the dark scheme means the light icon. The listener methods do nothing but have to
  // exist, because the hook subscribes to the query.
  vi.stubGlobal("matchMedia", () => ({ matches: false, addEventListener() {}, removeEventListener() {} }));
  const { rerender } = renderHook(useFaviconStatus);
  expect(icon()).toBe("/assets/images/favicon-light.png");
  // No count at the start equals what the hook takes the dock to show already, so the shell is not
  // called.
  expect(setBadgeCount).not.toHaveBeenCalled();

  const waiting = { ...agent, pendingPermissionCount: 1 };
  // One agent waits and one runs; the running one decides the icon.
  shown.agents = [waiting, { ...agent, status: "running" }];
  // The first three statuses count and the last two don't, hence the 3 that is expected below.
  shown.statuses = ["attention", "needs_input", "failed", "running", "done"];
  rerender();
  expect(icon()).toBe("/assets/images/favicon-light-running.png");
  shown.agents = [waiting];
  shown.statuses = ["done"];
  rerender();
  // A second render with the same count must not reach the shell again, so the list below has two
  // calls and not three.
  rerender();
  expect(icon()).toBe("/assets/images/favicon-light-attention.png");
  expect(setBadgeCount.mock.calls).toEqual([[3], [undefined]]);
  vi.unstubAllGlobals();
});

test("a compact page does not zoom, and is left as it was found", () => {
  // The page has no viewport tag yet. The hook adds one, and has to remove it again rather than
  // leave it empty.
  const first = renderHook(() => useCompactWebViewportZoomLock(true));
  expect(viewport()).toContain("user-scalable=no");
  first.unmount();
  expect(viewport()).toBeUndefined();

  document.head.innerHTML = '<meta name="viewport" content="width=500">';
  const second = renderHook(useCompactWebViewportZoomLock, { initialProps: true });
  // The effect for the compact page is undone before the one for the wide page runs. So the second
  // one finds "width=500" again, and that is what comes back at the end.
  second.rerender(false);
  expect(viewport()).toBe("width=device-width, initial-scale=1, viewport-fit=cover");
  second.unmount();
  expect(viewport()).toBe("width=500");

  document.head.innerHTML = '<meta name="viewport" content="width=500, interactive-widget=resizes-content">';
  renderHook(() => useCompactWebViewportZoomLock(true));
  expect(viewport()).toMatch(/user-scalable=no.*, interactive-widget=resizes-content$/);
});

/** Whether the browser does with what is dropped as it likes. */
function isLeftToBrowser(type: string): boolean {
  // Just the two fields that the listener touches: it reads the types and writes the effect.
  const dataTransfer = { types: [type], dropEffect: "copy" };
  // fireEvent gives false once a listener has called preventDefault, and true otherwise.
  return fireEvent(document.body, createEvent.drop(document.body, { dataTransfer }));
}

test("a file that is dropped beside every place for one does not take the app away", () => {
  const stop = keepPageFromDroppedFiles();
  // Dragged text is let through, since fields and editors may take it.
  expect(["Files", "text/plain"].map(isLeftToBrowser)).toEqual([false, true]);
  stop();
  expect(isLeftToBrowser("Files")).toBe(true);
});

test("the middle button pastes only where people write", () => {
  const stop = keepMiddleClicksFromPasting();
  const { container } = render(
    <div>
      <button>Close</button>
      <textarea />
      <p contentEditable suppressContentEditableWarning />
    </div>,
  );
  // Takes the button first and the tag after it, so that one button can be mapped over several
  // elements.
  const isLeft = (button: number) => (tag: string) => fireEvent.mouseUp(container.querySelector(tag)!, { button });
  expect(["button", "textarea", "p"].map(isLeft(1))).toEqual([false, true, true]);
  // The first button is left alone even where the middle one is stopped.
  expect(isLeft(0)("button")).toBe(true);
  stop();
});

test("the first click may come from any mouse button", () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  const undo = recordReleasesOfPressesOnly();
  const onPress = vi.fn<() => void>();
  const button = render(<Pressable onPress={onPress} role="button" />).getByRole("button");
  // The right button goes first, while no press is recorded for the mouse. After a press of the
  // left one there would be a record under the same identifier, and a release without a press
  // could no longer be told.
  for (const which of [2, 0]) {
    // `buttons` is a bit mask with other numbers than `button`: 1 is the left one and 2 the right
    // one.
    fireEvent.mouseDown(button, { button: which, buttons: which === 0 ? 1 : 2 });
    fireEvent.mouseUp(button, { button: which });
  }
  fireEvent.click(button);
  // Once in all: the presses before the click must not count as well.
  expect(onPress).toHaveBeenCalledOnce();
  expect(warn).not.toHaveBeenCalled();
  undo();
});

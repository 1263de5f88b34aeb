/*
 * Renders the provider, regions and safe areas together against a played desktop shell, and reads
 * the paddings and heights that come out. `playShell` puts the shell on the global object before
 * `show` renders, and its `resize` changes the window afterwards. Timers are fake, so waiting for
 * a late shell takes no real time.
 */
import { act, render, screen } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import "../register-themes";
import type { DesktopHost, DesktopWindow } from "@/device/desktop-bridge";
import { DESKTOP_TRAFFIC_LIGHT_WIDTH, HEADER_INNER_HEIGHT } from "../layout";
import { useCustomDesktopWindowControls } from "./use-window-chrome";
import { removeWindowChromeCorner, type WindowChromeCorners } from "./window-chrome-corners";
import { WindowChromeProvider } from "./window-chrome-provider";
import { WindowChromeRegion, WindowChromeRootRegion } from "./window-chrome-region";
import { WindowChromeSafeArea } from "./window-chrome-safe-area";
import { getDesktopWindowControlsWidth } from "./window-controls-presentation";

/**
 * The global object is where the app looks for the shell. Tests set or delete `desktop` on it.
 */
const page = globalThis as { desktop?: DesktopHost };

/** A shell whose window answers as `state` says. */
function playShell(platform: DesktopHost["platform"], state = { isFullscreen: false, isMaximized: false }) {
  const stop = vi.fn<() => void>();
  // Filled by `onResized` and called by `resize`, as a real window would tell of a change.
  const listeners: (() => void)[] = [];
  const desktopWindow: DesktopWindow = {
    // Both answers read `state` when asked, so they follow what `resize` writes into it.
    isFullscreen: () => state.isFullscreen,
    isMaximized: async () => state.isMaximized,
    onResized: async (listener) => {
      listeners.push(listener);
      return stop;
    },
  };
  page.desktop = { platform, window: { getCurrentWindow: () => desktopWindow } };
  const resize = async (next: Partial<typeof state>) => {
    // The state has to change before the listeners run, since they carry no values and the app
    // asks the window again. The async `act` also waits for the promised `isMaximized`.
    Object.assign(state, next);
    await act(async () => listeners.forEach((listener) => listener()));
  };
  return { stop, resize };
}

beforeEach(() => {
  // Each test begins without a shell, so one played earlier cannot be found by the next.
  vi.useFakeTimers();
  delete page.desktop;
});

function Buttons() {
  // An `output` element has the role "status", by which the test finds it. Its text is empty while
  // the buttons are hidden.
  const { visible, mode, isMaximized } = useCustomDesktopWindowControls();
  return <output>{visible ? `${mode} ${isMaximized}` : ""}</output>;
}

function Window({ corners = "both" }: { corners?: WindowChromeCorners }) {
  return (
    <WindowChromeProvider>
      <Buttons />
      <WindowChromeRegion corners={corners}>
        <WindowChromeSafeArea testID="beside" horizontalPadding={12} style={{ paddingHorizontal: 99 }} />
        <WindowChromeSafeArea testID="below" placement="below" />
        <WindowChromeRegion corners="both">
          <WindowChromeSafeArea testID="inside" />
        </WindowChromeRegion>
        <WindowChromeRootRegion corners="both">
          <WindowChromeSafeArea testID="over" />
        </WindowChromeRootRegion>
      </WindowChromeRegion>
    </WindowChromeProvider>
  );
}

async function show(corners?: WindowChromeCorners) {
  const view = render(<Window corners={corners} />);
  // Lets the shell's promises settle, so that the subscription is in place before a test goes on.
  await act(async () => {});
  return view;
}

/** What a safe area keeps free: left, right, above. */
function room(testID: string): number[] {
  const { paddingLeft, paddingRight, height } = getComputedStyle(screen.getByTestId(testID));
  // A length that is unset or "auto" parses to NaN and counts as 0.
  return [paddingLeft, paddingRight, height].map((length) => Number.parseFloat(length) || 0);
}

const lights = DESKTOP_TRAFFIC_LIGHT_WIDTH;
/**
 * Three buttons of 46 each: 138.
 */
const buttons = getDesktopWindowControlsWidth("custom-windows");

// After platform and corners, each row has the left and right padding of "beside", the height of
// "below", then the paddings of "inside" and "over". "beside" adds its own 12 to both sides, and
// the 99 in its style must not show. "inside" asks for both corners but gets no more than the
// region around it has, while "over" starts afresh with both: on darwin with "top-right", "inside"
// gets [0, 0] and "over" still clears the lights.
test.each([
  ["darwin", "both", [lights + 12, 12], HEADER_INNER_HEIGHT, [lights, 0], [lights, 0]],
  ["darwin", "top-right", [12, 12], 0, [0, 0], [lights, 0]],
  ["win32", "both", [12, buttons + 12], HEADER_INNER_HEIGHT, [0, buttons], [0, buttons]],
  ["win32", "top-left", [12, 12], 0, [0, 0], [0, buttons]],
] as const)(
  "on %s, what touches %s keeps clear of the buttons",
  async (platform, corners, beside, below, inside, over) => {
    const { resize, stop } = playShell(platform);
    const { unmount } = await show(corners);
    expect(room("beside").slice(0, 2)).toEqual(beside);
    expect(room("below")[2]).toBe(below);
    expect(room("inside").slice(0, 2)).toEqual(inside);
    expect(room("over").slice(0, 2)).toEqual(over);

    // Fullscreen takes the buttons away, so only the content's own 12 remains.
    await resize({ isFullscreen: true });
    expect(room("beside").slice(0, 2)).toEqual([12, 12]);
    expect(room("below")[2]).toBe(0);
    unmount();
    // Unmounting has to end the subscription, and just once.
    expect(stop).toHaveBeenCalledOnce();
  },
);

test("the app's own buttons follow the window", async () => {
  const { resize } = playShell("linux");
  await show();
  const shown = screen.getByRole("status");
  expect(shown.textContent).toBe("custom-linux false");
  await resize({ isMaximized: true });
  expect(shown.textContent).toBe("custom-linux true");
  // The window still counts as maximized here. Fullscreen alone hides the buttons.
  await resize({ isFullscreen: true });
  expect(shown.textContent).toBe("");
});

test("a shell that comes late is found; one that never offers its window is waited for ten seconds", async () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  const { unmount } = await show();
  expect(room("below")[2]).toBe(0);
  playShell("darwin");
  // The shell is put in place after the first render, and the clock has to move for the app to
  // notice it.
  await act(() => vi.advanceTimersByTimeAsync(250));
  expect(room("below")[2]).toBe(HEADER_INNER_HEIGHT);
  unmount();

  // A shell that is there but has no window to follow.
  page.desktop = { platform: "darwin" };
  await show();
  await act(() => vi.advanceTimersByTimeAsync(9_900));
  expect(warn).not.toHaveBeenCalled();
  // This reaches 19.9 seconds in all. A single warning and no timer left show that the search has
  // ended instead of starting over.
  await act(() => vi.advanceTimersByTimeAsync(10_000));
  expect(warn).toHaveBeenCalledOnce();
  expect(vi.getTimerCount()).toBe(0);
});

test("whoever leaves while the shell still answers is let go", async () => {
  playShell("darwin");
  const stop = vi.fn<() => void>();
  const subscribed = Promise.withResolvers<() => void>();
  // The test holds the answer back, so that unmounting falls between the request and the reply.
  // This works because `getCurrentWindow` returns the same object each time.
  page.desktop!.window!.getCurrentWindow!()!.onResized = () => subscribed.promise;
  const { unmount } = await show();
  unmount();
  // The way to unsubscribe arrives only after the component has gone, and must still be called, or
  // the listener would outlive it.
  await act(async () => subscribed.resolve(stop));
  expect(stop).toHaveBeenCalledOnce();
});

test("a corner can be given up once", () => {
  expect(removeWindowChromeCorner("both", "top-right")).toBe("top-left");
  // This corner was already given up, so nothing changes.
  expect(removeWindowChromeCorner("top-left", "top-right")).toBe("top-left");
  expect(removeWindowChromeCorner("top-right", "top-right")).toBe("none");
});

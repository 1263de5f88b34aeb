/*
 * Drives the trigger along its native path, where a long press opens the menu and a context menu
 * event is ignored. Touches are simulated on a fake clock, and callbacks and drawn text show the
 * outcome.
 */
import { act, createEvent, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import "../register-themes";
import { ContextMenu, ContextMenuTrigger, useContextMenu } from "./context-menu";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Writes the menu's state out as text; while it is closed, nothing is drawn.
 */
function Place() {
  const { open, anchorRect } = useContextMenu();
  return open && `open at ${anchorRect?.x}, ${anchorRect?.y}`;
}

/**
 * Rests a finger long enough for a long press and leaves it down; lifting it is up to the caller.
 */
function touch(row: HTMLElement): void {
  const finger = { identifier: 1, target: row, pageX: 100, pageY: 200, clientX: 100, clientY: 200 };
  fireEvent(row, createEvent.touchStart(row, { touches: [finger], changedTouches: [finger], targetTouches: [finger] }));
  act(() => void vi.advanceTimersByTime(1000));
}

// Without leave to open a menu, the caller's own long press handler must still run.
test.each([
  [true, "open at 100, 200"],
  [false, ""],
])("a long press, with menus allowed on phones: %s", (enabledOnMobile, place) => {
  const onLongPress = vi.fn<() => void>();
  const onContextMenu = vi.fn<() => void>();
  const { container } = render(
    <ContextMenu compactMode="popover">
      <ContextMenuTrigger
        testID="row"
        enabledOnMobile={enabledOnMobile}
        onLongPress={onLongPress}
        onContextMenu={onContextMenu}
      />
      <Place />
    </ContextMenu>,
  );
  const row = screen.getByTestId("row");
  touch(row);
  fireEvent.contextMenu(row);
  expect(onLongPress).toHaveBeenCalledOnce();
  expect(onContextMenu).not.toHaveBeenCalled();
  expect(container.textContent).toBe(place);
});

// With no menu, handler or delay, no long press is registered, so even a hold of 1000 ms ends as a
// press. A delay of 250 alone registers one, which uses the press up though no menu opens.
test.each([
  ["a slow tap presses where no menu may open", {}, 1],
  ["but not where it has taken an item up", { longPressDelayMs: 250 }, 0],
])("%s", (_, drag, presses) => {
  const onPress = vi.fn<() => void>();
  render(
    <ContextMenu>
      <ContextMenuTrigger testID="row" enabledOnMobile={false} onPress={onPress} {...drag} />
    </ContextMenu>,
  );
  const row = screen.getByTestId("row");
  touch(row);
  fireEvent.touchEnd(row, { changedTouches: [{ identifier: 1, target: row, pageX: 100, pageY: 200 }] });
  fireEvent.click(row);
  expect(onPress).toHaveBeenCalledTimes(presses);
});

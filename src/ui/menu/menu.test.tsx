/*
 * Exercises menus through the DOM: choosing, nesting, double clicks, touch, controlled state,
 * progress and context menus. The tests look at what a user would find, namely which rows are
 * present and which callbacks ran. Those that depend on delays switch to fake timers and put the
 * real ones back at their end, since the timers are shared by the tests that follow.
 */
import { act, fireEvent, render, screen } from "@testing-library/react";
import { Text } from "react-native";
import { expect, test, vi } from "vitest";
import "../register-themes";
import { RetainedPanel } from "../retained-panel";
import { ContextMenu, ContextMenuContent, ContextMenuItem, ContextMenuTrigger } from "./context-menu";
import { MenuItem } from "./menu-item";
import { MenuRoot, MenuTrigger } from "./menu-root";
import { MenuSubTrigger } from "./menu-sub-trigger";
import { MenuSurface } from "./menu-surface";

/** False: the browser's own menu was kept away. */
const rightClick = () => fireEvent.contextMenu(screen.getByTestId("file"), { clientX: 10, clientY: 20 });
/**
 * A closed popover renders no rows, so the presence of a row's text stands for its menu being
 * open.
 */
const isOpen = (label: string) => screen.queryByText(label) !== null;

// The inner root provides its own context to the rows below it, so choosing "Public" sets the
// inner state and leaves the outer one alone.
test("choosing runs the action and closes the menu; a menu inside closes alone", () => {
  const onSelect = vi.fn<() => void>();
  render(
    <MenuRoot>
      <MenuTrigger>
        <Text>Scripts</Text>
      </MenuTrigger>
      <MenuSurface>
        <MenuItem onSelect={onSelect}>Restart</MenuItem>
        <MenuRoot>
          <MenuTrigger>
            <Text>Routes</Text>
          </MenuTrigger>
          <MenuSurface>
            <MenuItem>Public</MenuItem>
          </MenuSurface>
        </MenuRoot>
      </MenuSurface>
    </MenuRoot>,
  );
  fireEvent.click(screen.getByRole("button", { name: "Scripts" }));
  fireEvent.click(screen.getByRole("button", { name: "Routes" }));
  fireEvent.click(screen.getByText("Public"));
  // Outer menu first, inner one second: the outer is still open after the inner choice.
  expect([isOpen("Restart"), isOpen("Public")]).toEqual([true, false]);
  fireEvent.click(screen.getByText("Restart"));
  expect(onSelect).toHaveBeenCalledOnce();
  expect(isOpen("Restart")).toBe(false);
});

test("a double click chooses once, though a sheet's rows are there until it has gone down", () => {
  const onSelect = vi.fn<() => void>();
  // The item stands directly in the root, without a surface, so it stays on the page after the
  // menu has closed. That gives the second click a row to land on, as in a sheet that is still
  // going down.
  render(
    <MenuRoot>
      <MenuTrigger>
        <Text>Session</Text>
      </MenuTrigger>
      <MenuItem onSelect={onSelect}>Archive</MenuItem>
    </MenuRoot>,
  );
  fireEvent.click(screen.getByText("Session"));
  fireEvent.click(screen.getByText("Archive"));
  // By now the menu is closed, and `selectItem` runs no action for a closed menu.
  fireEvent.click(screen.getByText("Archive"));
  expect(onSelect).toHaveBeenCalledOnce();
});

test("a sub-page that a finger has opened stays when that is lifted", () => {
  vi.useFakeTimers();
  // The item keeps the menu open when chosen, so that the page's closing could come from hovering
  // alone.
  const pages = [{ id: "labels", title: "Labels", content: <MenuItem closeOnSelect={false}>Urgent</MenuItem> }];
  render(
    <MenuRoot open>
      <MenuSurface pages={pages}>
        <MenuSubTrigger id="labels">Labels</MenuSubTrigger>
      </MenuSurface>
    </MenuRoot>,
  );
  // First the finger taps the sub-trigger, which opens the page, then the row in that page. Each
  // tap also brings the pointer events of entering and leaving, which must not count as hovering
  // when they come from a touch.
  for (const label of ["Labels", "Urgent"]) {
    fireEvent.pointerOver(screen.getByText(label), { pointerType: "touch" });
    fireEvent.pointerOut(screen.getByText(label), { pointerType: "touch" });
    fireEvent.click(screen.getByText(label));
    // Gives a hover timer, had one been started wrongly, the time to fire and close the page.
    act(() => void vi.advanceTimersByTime(1000));
  }
  expect(isOpen("Urgent")).toBe(true);
  vi.useRealTimers();
});

// With `open` given, the root's own state is not consulted: a choice reaches `onOpenChange`, and
// the menu stays until the owner passes something else.
test("a controlled menu stays as its owner says, and shows nothing in a hidden panel", () => {
  const onOpenChange = vi.fn<(open: boolean) => void>();
  const tree = (active: boolean) => (
    <RetainedPanel active={active}>
      <MenuRoot open onOpenChange={onOpenChange}>
        <MenuSurface>
          <MenuItem>Rewind</MenuItem>
        </MenuSurface>
      </MenuRoot>
    </RetainedPanel>
  );
  const { rerender } = render(tree(true));
  fireEvent.click(screen.getByText("Rewind"));
  expect(onOpenChange).toHaveBeenCalledExactlyOnceWith(false);
  expect(isOpen("Rewind")).toBe(true);
  // `open` is still true here, so it is the inactive panel alone that takes the rows away.
  rerender(tree(false));
  expect(isOpen("Rewind")).toBe(false);
});

// A pending or successful item shows its progress label in place of its text, and the pending one
// drops its description too.
test("an item's progress locks it and changes what it says", () => {
  const onSelect = vi.fn<() => void>();
  render(
    <MenuRoot open>
      <MenuSurface>
        <MenuItem status="pending" pendingLabel="Pausing..." description="Stops new runs" onSelect={onSelect}>
          Pause
        </MenuItem>
        <MenuItem status="success" successLabel="Deleted" destructive onSelect={onSelect}>
          Delete
        </MenuItem>
        <MenuItem selected={false}>Light</MenuItem>
      </MenuSurface>
    </MenuRoot>,
  );
  // "Light" is missing from this list because an item with `selected` has the checkbox role, even
  // where the value is false.
  expect(screen.getAllByRole("menuitem").map((row) => row.textContent)).toEqual(["Pausing...", "Deleted"]);
  for (const row of screen.getAllByRole("menuitem")) fireEvent.click(row);
  // Both rows were clicked just before, and neither state lets the action through.
  expect(onSelect).not.toHaveBeenCalled();
  expect(screen.getByRole("menuitemcheckbox", { checked: false }).textContent).toBe("Light");
});

test("a right click never shows the browser's menu, and ours only where it may open", () => {
  const onContextMenu = vi.fn<() => void>();
  // Takes `disabled` as a parameter so that one mounted menu can be tried both ways by rendering
  // it again.
  const tree = (disabled: boolean) => (
    <ContextMenu compactMode="popover">
      <ContextMenuTrigger testID="file" disabled={disabled} onContextMenu={onContextMenu} />
      <ContextMenuContent>
        <ContextMenuItem>Copy path</ContextMenuItem>
      </ContextMenuContent>
    </ContextMenu>
  );
  const { rerender } = render(tree(true));
  // `fireEvent` returns false when a handler has prevented the default, so the browser's menu is
  // held back even while the trigger is disabled.
  expect(rightClick()).toBe(false);
  expect(isOpen("Copy path")).toBe(false);
  rerender(tree(false));
  expect(rightClick()).toBe(false);
  expect(isOpen("Copy path")).toBe(true);
  // The caller's handler hears of both right clicks, the one on the disabled trigger included.
  expect(onContextMenu).toHaveBeenCalledTimes(2);
});

test("a finger that rests opens the menu, though the browser says nothing of it", () => {
  // Every media query answers no, and the listeners do nothing.
  vi.stubGlobal("matchMedia", () => ({ matches: false, addEventListener() {}, removeEventListener() {} }));
  vi.useFakeTimers();
  const onPress = vi.fn<() => void>();
  render(
    <ContextMenu compactMode="popover">
      <ContextMenuTrigger testID="file" onPress={onPress} />
      <ContextMenuContent>
        <ContextMenuItem>Copy path</ContextMenuItem>
      </ContextMenuContent>
    </ContextMenu>,
  );
  // One finger, described once and reused for both touches, because the handlers read its
  // identifier, target and position from these lists.
  const touches = [{ identifier: 1, target: screen.getByTestId("file"), pageX: 10, pageY: 20 }];
  fireEvent.touchStart(screen.getByTestId("file"), { touches, changedTouches: touches, targetTouches: touches });
  // The touch is held for a second without a `contextmenu` event, so the menu has to open by a
  // timer of its own.
  act(() => void vi.advanceTimersByTime(1000));
  expect(isOpen("Copy path")).toBe(true);
  // The browser would make a tap of its end.
  const lift = () => fireEvent.touchEnd(screen.getByTestId("file"), { touches: [], changedTouches: touches });
  // The end of the hold is prevented, or the tap made from it could hit what has just opened under
  // the finger.
  expect(lift()).toBe(false);
  // A new touch begins in the menu, and its end goes through untouched: the prevention holds for
  // the opening touch and not for later ones.
  fireEvent.touchStart(screen.getByText("Copy path"), { touches, changedTouches: touches });
  expect(lift()).toBe(true);
  // Both globals were replaced for this test, so both are restored for whatever runs after it.
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

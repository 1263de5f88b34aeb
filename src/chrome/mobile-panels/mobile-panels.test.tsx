/*
 * Renders the provider, a swipe area and the agent list panel together, and checks through
 * touches, keys and the real panel store which panel counts as active. Most of the steps rely on
 * reduced motion, under which a panel arrives at once and can be checked without waiting. The
 * store outlives each test, so the choice is put back to the agent afterwards.
 */
import { act, fireEvent, render, screen, waitFor } from "@testing-library/react";
import { useLayoutEffect, type ReactNode } from "react";
import { Text, TextInput } from "react-native";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { getPanelStore } from "@/panels/panel-state/panel-store";
import "@/ui/register-themes";
import { MobilePanelOverlay } from "./mobile-panel-overlay";
import {
  MobilePanelsProvider,
  useBlockMobilePanelOpenGestures,
  useIsMobilePanelActive,
} from "./mobile-panels-provider";
import { panelSwipes } from "./panel-swipe";
import { PanelSwipeArea } from "./panel-swipe-area";

// Where people want no motion, a panel is there at once.
beforeEach(() => void vi.stubGlobal("matchMedia", () => ({ matches: true })));
afterEach(() => act(() => getPanelStore().getState().showMobileAgent()));

function Blocker({ isBlocked }: { isBlocked: boolean }) {
  useBlockMobilePanelOpenGestures(isBlocked);
  return null;
}

/**
 * Reads the active panel from the provider's context, not from the store, so it changes only once
 * the strip has reached the panel.
 */
function ActivePanel() {
  return <Text testID="active">{useIsMobilePanelActive("agent-list") ? "list" : "agent"}</Text>;
}
const active = () => screen.getByTestId("active").textContent;

interface AppProps {
  onSwipe?: () => void;
  isEnabled?: boolean;
  children?: ReactNode;
}

function App({ onSwipe = getPanelStore().getState().showMobileAgentList, isEnabled, children }: AppProps) {
  return (
    <MobilePanelsProvider>
      <PanelSwipeArea swipe={panelSwipes.openAgentList} onSwipe={onSwipe} isEnabled={isEnabled}>
        <ActivePanel />
        {children}
      </PanelSwipeArea>
      <MobilePanelOverlay panel="agent-list">
        <Text>The list</Text>
      </MobilePanelOverlay>
    </MobilePanelsProvider>
  );
}

/**
 * Without an x the list of touches is empty, as it is when the last finger has been lifted.
 */
function touch(type: "touchStart" | "touchMove" | "touchEnd", x?: number): void {
  const finger = { identifier: 0, clientX: x ?? 0, clientY: 0 };
  fireEvent[type](screen.getByTestId("active"), { touches: x === undefined ? [] : [finger], changedTouches: [finger] });
}

/**
 * Leaves the finger down, so a test can take the swipe area away in the middle of a drag. The
 * moves lie 20 and then 790 to the right of the start, with no vertical part that could make it
 * look like scrolling.
 */
function drag(): void {
  touch("touchStart", 10);
  touch("touchMove", 30);
  touch("touchMove", 800);
}

function swipe(): void {
  drag();
  touch("touchEnd");
}

function Early() {
  // A child's layout effects run before those of its parents, so this choice is made before the
  // provider subscribes to the store.
  useLayoutEffect(() => getPanelStore().getState().showMobileAgentList(), []);
  return null;
}

test("a panel that was chosen before anyone listened comes in, and its backdrop sends it away", () => {
  render(
    <App>
      <Early />
    </App>,
  );
  expect(active()).toBe("list");
  fireEvent.click(screen.getByTestId("agent-list-backdrop"));
  expect(active()).toBe("agent");
});

const takeKey = (event: Event) => event.preventDefault();

test("Escape closes a panel and gives the focus back, unless something in the panel has a use for it", () => {
  render(
    <App>
      <TextInput testID="message" />
    </App>,
  );
  screen.getByTestId("message").focus();
  act(() => getPanelStore().getState().showMobileAgentList());
  const list = screen.getByText("The list");
  // The focus has moved from the message to an element around the list, which is what lets a key
  // pressed there reach the panel.
  expect(document.activeElement?.contains(list)).toBe(true);

  list.addEventListener("keydown", takeKey);
  fireEvent.keyDown(list, { key: "Escape" });
  expect(active()).toBe("list");
  list.removeEventListener("keydown", takeKey);
  fireEvent.keyDown(list, { key: "Escape" });
  expect(active()).toBe("agent");
  expect(document.activeElement).toBe(screen.getByTestId("message"));
});

test("a swipe that leads nowhere goes back, and so does one whose area goes away", () => {
  const { rerender } = render(<App onSwipe={() => {}} />);
  swipe();
  // The first swipe ended with an action that chose nothing, so the strip had to return. The area
  // now gets the default action again.
  rerender(<App />);
  drag();
  rerender(<App isEnabled={false} />);
  rerender(<App />);
  expect(active()).toBe("agent");
  // A strip still held by one of the earlier drags would not let this swipe begin.
  swipe();
  expect(active()).toBe("list");
});

const blockers = (one: boolean, other: boolean) => (
  <App>
    <Blocker isBlocked={one} />
    {other && <Blocker isBlocked />}
  </App>
);

test("no swipe opens a panel while any screen needs the finger itself", () => {
  const { rerender } = render(blockers(true, true));
  // One blocker lets go while the other still holds, so the gesture must remain blocked.
  rerender(blockers(false, true));
  swipe();
  expect(active()).toBe("agent");
  rerender(blockers(false, false));
  swipe();
  expect(active()).toBe("list");
});

test("with motion, a panel is there once it has slid in", async () => {
  // Replaces the stub from beforeEach, so that motion is on and the panel takes time to arrive.
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
  render(<App />);
  act(() => getPanelStore().getState().showMobileAgentList());
  expect(active()).toBe("agent");
  await waitFor(() => expect(active()).toBe("list"));
});

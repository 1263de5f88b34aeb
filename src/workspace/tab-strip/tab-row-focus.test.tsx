/*
 * Renders a small row of tabs with the hook, takes the focus away, then changes the tabs and looks
 * at which one has the focus a frame later.
 */
import { render } from "@testing-library/react";
import { useRef } from "react";
import { View, type HostInstance } from "react-native";
import { expect, test, vi } from "vitest";
import { useTabRowFocus } from "./tab-row-focus";

function Row({ tabs, active }: { tabs: string[]; active: string }) {
  const row = useRef<HostInstance>(null);
  useTabRowFocus(row, { isFocused: true, controls: tabs, activeTabId: active, isDragging: false });
  return (
    <View ref={row}>
      {tabs.map((tab) => (
        <View key={tab} role="tab" aria-selected={tab === active} tabIndex={0} id={tab} />
      ))}
    </View>
  );
}

/**
 * The hook moves the focus in an animation frame, so looking any sooner would miss it.
 */
const nextFrame = () => new Promise(requestAnimationFrame);

test.each([
  { change: "a tab opened in the background", tabs: ["a", "b", "c"], active: "a", focused: "" },
  { change: "a tab opened in front", tabs: ["a", "b", "c"], active: "c", focused: "c" },
  { change: "a tab closed", tabs: ["a"], active: "a", focused: "a" },
  { change: "one tab in the place of another", tabs: ["a", "c", "d"], active: "a", focused: "a" },
])("after $change the focus is where the person goes on", async ({ tabs, active, focused }) => {
  // Without this flag the hook leaves the focus alone. The rest of navigator stays reachable
  // through the prototype.
  vi.stubGlobal("navigator", Object.assign(Object.create(navigator), { userActivation: { hasBeenActive: true } }));
  const { rerender } = render(<Row tabs={["a", "b"]} active="a" />);
  await nextFrame();
  // The first render has already focused "a"; only with the focus back on the body does the hook
  // act again.
  (document.activeElement as HTMLElement).blur();
  rerender(<Row tabs={tabs} active={active} />);
  await nextFrame();
  expect(document.activeElement?.id).toBe(focused);
});

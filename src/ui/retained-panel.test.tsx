/*
 * Checks that a panel counts as active only if those around it do, and that hidden content leaves
 * its store alone until it is shown again.
 */
import { act, render, screen } from "@testing-library/react";
import { Text } from "react-native";
import { expect, test } from "vitest";
import { createStore } from "zustand/vanilla";
import { useStoreWhileActive } from "@/device/panel-activity";
import "./register-themes";
import { RetainedPanel, RetainedPanelActivity, useRetainedPanelActive } from "./retained-panel";

function Activity() {
  return <Text testID="activity">{String(useRetainedPanelActive())}</Text>;
}

test("is active only where every panel around is, and hides whatever its style says", () => {
  render(
    <RetainedPanel active>
      <Activity />
      <RetainedPanel active={false} testID="hidden" style={{ display: "flex" }}>
        <RetainedPanelActivity active>
          <Activity />
        </RetainedPanelActivity>
      </RetainedPanel>
    </RetainedPanel>,
  );
  // The inner activity is itself set to active, but the hidden panel around it decides.
  expect(screen.getAllByTestId("activity").map((text) => text.textContent)).toEqual(["true", "false"]);
  expect(getComputedStyle(screen.getByTestId("hidden")).display).toBe("none");
});

test("what is hidden rests, however much its stores change, and comes back up to date", () => {
  const store = createStore(() => ({ words: 1 }));
  // Counts runs of the selector rather than renders, so even a look that draws nothing new would
  // show.
  let looks = 0;
  function Words() {
    const words = useStoreWhileActive(store, (state) => {
      looks += 1;
      return state.words;
    });
    return <Text testID="words">{words}</Text>;
  }
  // The same element is passed each time, so a rerender brings `Words` no new props; the outer
  // panel's change reaches it through context.
  const inner = (
    <RetainedPanel active>
      <Words />
    </RetainedPanel>
  );
  const { rerender } = render(<RetainedPanel active>{inner}</RetainedPanel>);
  act(() => store.setState({ words: 2 }));
  rerender(<RetainedPanel active={false}>{inner}</RetainedPanel>);
  // Set back after hiding, so that only the three changes made while hidden are counted.
  looks = 0;
  for (const words of [3, 4, 5]) act(() => store.setState({ words }));
  expect([looks, screen.getByTestId("words").textContent]).toEqual([0, "2"]);
  rerender(<RetainedPanel active>{inner}</RetainedPanel>);
  // Nothing is written to the store after 5, so becoming active is what brings the label from "2"
  // to "5".
  expect(screen.getByTestId("words").textContent).toBe("5");
  act(() => store.setState({ words: 6 }));
  expect(screen.getByTestId("words").textContent).toBe("6");
});

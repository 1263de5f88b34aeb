import { render, screen } from "@testing-library/react";
import { Text } from "react-native";
import { expect, test } from "vitest";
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
  expect(screen.getAllByTestId("activity").map((text) => text.textContent)).toEqual(["true", "false"]);
  expect(getComputedStyle(screen.getByTestId("hidden")).display).toBe("none");
});

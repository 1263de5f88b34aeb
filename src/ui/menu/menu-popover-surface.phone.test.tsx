/*
 * Renders an open menu and looks for a scrolling element between a row and the menu's surface.
 */
import { render, screen } from "@testing-library/react";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { expect, test } from "vitest";
import "../register-themes";
import { MenuItem } from "./menu-item";
import { MenuRoot } from "./menu-root";
import { MenuSurface } from "./menu-surface";

/**
 * Given at the start because the provider holds its children back until it knows the insets.
 */
const metrics = { frame: { x: 0, y: 0, width: 780, height: 390 }, insets: { top: 0, left: 0, right: 0, bottom: 0 } };

test("a phone scrolls a menu that is too high for it", async () => {
  render(
    <SafeAreaProvider initialMetrics={metrics}>
      <MenuRoot open>
        <MenuSurface testID="menu">
          <MenuItem>Last</MenuItem>
        </MenuSurface>
      </MenuRoot>
    </SafeAreaProvider>,
  );
  const menu = screen.getByTestId("menu");
  let place = (await screen.findByText("Last")).parentElement;
  // Climbs from the row's parent; arriving at the menu means that nothing inside it scrolls.
  while (place && place !== menu && getComputedStyle(place).overflowY !== "auto") place = place.parentElement;
  expect(place).not.toBe(menu);
});

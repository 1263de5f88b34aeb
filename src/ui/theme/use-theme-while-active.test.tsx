/*
 * Counts the draws of a component in a hidden panel by the colour it reads at each one, while the
 * theme changes and the panel is then shown.
 */
import { act, render } from "@testing-library/react";
import { UnistylesRuntime } from "react-native-unistyles";
import { expect, test } from "vitest";
import "../register-themes";
import { RetainedPanel } from "../retained-panel";
import { darkTheme, lightTheme } from "./themes";
import { useThemeWhileActive } from "./use-theme-while-active";

test("a new theme draws nothing in a hidden panel, which has it with its first frame", async () => {
  // Unistyles refuses setTheme while it follows the system's scheme.
  UnistylesRuntime.setAdaptiveThemes(false);
  UnistylesRuntime.setTheme("light");
  const drawn: string[] = [];
  function Icon() {
    drawn.push(useThemeWhileActive().colors.foreground);
    return null;
  }
  // One element for both renders, so drawing the panel again is no reason by itself to draw the
  // icon.
  const icon = <Icon />;
  const { rerender } = render(<RetainedPanel active={false}>{icon}</RetainedPanel>);
  await act(async () => UnistylesRuntime.setTheme("dark"));
  expect(drawn).toEqual([lightTheme.colors.foreground]);
  rerender(<RetainedPanel active>{icon}</RetainedPanel>);
  expect(drawn).toEqual([lightTheme.colors.foreground, darkTheme.colors.foreground]);
});

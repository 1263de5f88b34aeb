import { act, render, screen } from "@testing-library/react";
import { Text, View } from "react-native";
import { StyleSheet, UnistylesRuntime } from "react-native-unistyles";
import { expect, test } from "vitest";
import "../register-themes";
import { darkTheme, lightTheme } from "./themes";

const styles = StyleSheet.create((theme) => {
  const { colors } = theme;
  return {
    // Alike in the light theme, not in the dark one.
    page: { backgroundColor: colors.surface0 },
    popover: { backgroundColor: colors.popover },
    padded: { padding: theme.spacing[1] },
    text: { color: theme.colors.foreground },
    code: { fontSize: theme.fontSize.code },
  };
});

test("mounted elements follow the theme, each with its own styles", async () => {
  UnistylesRuntime.setAdaptiveThemes(false);
  UnistylesRuntime.setTheme("light");
  render(
    <View testID="page" style={[styles.page, styles.padded]}>
      <View testID="popover" style={styles.popover} />
      <Text style={[styles.text, styles.code]}>code</Text>
    </View>,
  );
  expect(getComputedStyle(screen.getByTestId("page")).backgroundColor).toBe(lightTheme.colors.surface0);

  await act(async () => UnistylesRuntime.setTheme("dark"));
  expect(getComputedStyle(screen.getByTestId("page")).backgroundColor).toBe(darkTheme.colors.surface0);
  expect(getComputedStyle(screen.getByTestId("popover")).backgroundColor).toBe(darkTheme.colors.popover);
  expect(getComputedStyle(screen.getByText("code")).color).toBe(darkTheme.colors.foreground);

  await act(async () =>
    UnistylesRuntime.updateTheme("dark", (theme) => ({ ...theme, fontSize: { ...theme.fontSize, code: 20 } })),
  );
  expect(getComputedStyle(screen.getByText("code")).fontSize).toBe("20px");
});

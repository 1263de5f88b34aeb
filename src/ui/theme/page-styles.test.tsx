/*
 * Renders elements with themed styles and checks three things: a change of theme reaches what is
 * already mounted, removed elements can be collected, and styles out of use leave the sheet. All
 * tests share one style runtime, and the first sets its theme by hand.
 */
import { setFlagsFromString } from "node:v8";
import { runInNewContext } from "node:vm";
import { act, render, screen } from "@testing-library/react";
import { Text, View } from "react-native";
import { StyleSheet, UnistylesRuntime } from "react-native-unistyles";
import { expect, test } from "vitest";
import "../register-themes";
import { ScrollView } from "../scroll-view";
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
    // Each width makes a style of its own, which the last test uses to fill the sheet.
    sized: (width: number) => ({ width }),
  };
});

test("mounted elements follow the theme, each with its own styles", async () => {
  // The runtime takes a theme set by hand only while it does not follow the system.
  UnistylesRuntime.setAdaptiveThemes(false);
  UnistylesRuntime.setTheme("light");
  render(
    <View testID="page" style={[styles.page, styles.padded]}>
      <View testID="popover" style={styles.popover} />
      <Text style={[styles.text, styles.code]}>code</Text>
    </View>,
  );
  expect(getComputedStyle(screen.getByTestId("page")).backgroundColor).toBe(lightTheme.colors.surface0);

  // The async act also waits for queued microtasks, in which the web runtime tells of changes and
  // rewrites the sheet.
  await act(async () => UnistylesRuntime.setTheme("dark"));
  expect(getComputedStyle(screen.getByTestId("page")).backgroundColor).toBe(darkTheme.colors.surface0);
  expect(getComputedStyle(screen.getByTestId("popover")).backgroundColor).toBe(darkTheme.colors.popover);
  expect(getComputedStyle(screen.getByText("code")).color).toBe(darkTheme.colors.foreground);

  await act(async () =>
    UnistylesRuntime.updateTheme("dark", (theme) => ({ ...theme, fontSize: { ...theme.fontSize, code: 20 } })),
  );
  expect(getComputedStyle(screen.getByText("code")).fontSize).toBe("20px");
});

/** In a function of its own, so that nothing here holds it. */
function drawAndRemove(): WeakRef<Element> {
  // Drawn twice with different styles, since a single drawing would not show whether the runtime
  // holds on to a scrolled view.
  const { rerender, getByTestId, unmount } = render(<ScrollView testID="gone" style={styles.page} />);
  rerender(<ScrollView testID="gone" style={styles.popover} />);
  const element = new WeakRef(getByTestId("gone"));
  unmount();
  return element;
}

test("nothing holds an element that has gone", async () => {
  const elements = [drawAndRemove(), drawAndRemove()];
  // A new WeakRef keeps its target alive until the current job ends, so a later one has to start
  // before collecting.
  await new Promise(setImmediate);
  setFlagsFromString("--expose-gc");
  // The flag adds gc only to contexts made after it was set, hence the new context.
  runInNewContext("gc()");
  expect(elements.map((element) => element.deref())).toEqual([undefined, undefined]);
});

test("of many styles only those stay that something on the page has", async () => {
  const { rerender } = render(<View />);
  const draw = (size: number) => rerender(<View testID="sized" style={styles.sized(size)} />);
  // The 1199 sizes go past the 1000 styles that page-styles.web.ts makes room for. The loop never
  // yields, so queued clearing waits for the act below.
  for (let size = 1; size < 1200; size += 1) draw(size);
  await act(async () => draw(1200));
  const { sheet } = document.querySelector<HTMLStyleElement>("#unistyles-web")!;
  expect(sheet!.cssRules.length).toBeLessThan(300);
  expect(getComputedStyle(screen.getByTestId("sized")).width).toBe("1200px");
});

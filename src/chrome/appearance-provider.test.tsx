/*
 * Renders the provider against the settings store and reads the outcome from `UnistylesRuntime`,
 * so the tests cover the whole way from a saved setting to the theme in force. They check that
 * children wait for the first application and are not mounted again, that a failed read still
 * shows the app, and that a plugin's theme can come and go. Settings are saved before the first
 * render where the start matters, and within `act` where a mounted tree must follow.
 */
import "@/ui/register-themes";
import { QueryClientProvider } from "@tanstack/react-query";
import { act, render, screen } from "@testing-library/react";
import type { ReactNode } from "react";
import { UnistylesRuntime } from "react-native-unistyles";
import { afterEach, expect, test, vi } from "vitest";
import { queryClient } from "@/base/query-client";
import { keyValueStore } from "@/device/key-value-store";
import { appSettingsStore } from "@/ui/settings/app-settings";
import type { ContributedTheme } from "@/ui/theme/plugin-themes";
import { resolveSyntaxColors } from "@/ui/theme/syntax-colors";
import { lightTheme } from "@/ui/theme/themes";
import { AppearanceProvider, useContributedThemes } from "./appearance-provider";

// The query cache and the local storage both outlive a test, so each is emptied to keep one test's
// settings from the next.
afterEach(() => {
  queryClient.clear();
  localStorage.clear();
});

function wrapper({ children }: { children: ReactNode }) {
  return <QueryClientProvider client={queryClient}>{children}</QueryClientProvider>;
}

test("children are drawn once the settings are applied, and stay through every later change", async () => {
  const mounted = vi.fn<(codeSize: number) => void>();
  // React also calls a ref with null when the element goes away; only mounting counts here. The
  // code size is read at that very moment, which tells whether the settings were applied before
  // the child was there.
  function onMount(element: HTMLElement | null) {
    if (element) mounted(UnistylesRuntime.getTheme("darkZinc").fontSize.code);
  }
  await appSettingsStore.save({ theme: "zinc", codeFontSize: 15, syntaxTheme: "github" });
  render(
    <AppearanceProvider>
      <p ref={onMount}>text</p>
    </AppearanceProvider>,
    { wrapper },
  );
  await screen.findByText("text");
  expect(UnistylesRuntime.themeName).toBe("darkZinc");
  // The light theme is not the one in use, yet it must carry the settings as well.
  expect(UnistylesRuntime.getTheme("light")).toMatchObject({
    lineHeight: { diff: 23 },
    colors: { syntax: resolveSyntaxColors("github", "light") },
  });

  await act(() => appSettingsStore.save({ theme: "auto", uiBaseFontSize: 21 }));
  await vi.waitFor(() => expect(UnistylesRuntime.hasAdaptiveThemes).toBe(true));
  // Going from 21 down to 15 shows that the sizes follow from the setting and not from the sizes
  // before. The code size is still 15 from the first save, as a save changes only the fields it
  // names.
  await act(() => appSettingsStore.save({ uiBaseFontSize: 15, contentFontSize: 18 }));
  await vi.waitFor(() =>
    expect(UnistylesRuntime.getTheme("dark").fontSize).toEqual({
      sm: 13,
      base: 15,
      lg: 17,
      xl: 19,
      "2xl": 21,
      "3xl": 24,
      "4xl": 28,
      content: 18,
      code: 15,
    }),
  );
  // A single call means the child was never mounted again, and its 15 means the saved size was
  // already in force.
  expect(mounted.mock.calls).toEqual([[15]]);
});

test("where storage can't be read, the app shows at once, with the defaults", async () => {
  vi.spyOn(console, "error").mockReturnValue();
  const read = vi.spyOn(keyValueStore, "getItem").mockRejectedValue(new Error("blocked"));
  render(<AppearanceProvider>text</AppearanceProvider>, { wrapper });
  expect(await screen.findByText("text")).toBeTruthy();
  // The next test needs a storage that can be read.
  read.mockRestore();
});

function Choice() {
  const { options, selected, select } = useContributedThemes();
  // `selected` is found in the same array as the options, so comparing by identity is enough.
  return options.map((theme) => (
    <button key={theme.id} onClick={() => select(theme)}>
      {theme === selected ? "chosen" : theme.name}
    </button>
  ));
}

test("a plugin's theme has the person's fonts, and gives way to the system's theme while it is not there", async () => {
  const dawn: ContributedTheme = {
    id: "sky/theme/dawn",
    serverId: "a",
    name: "Dawn",
    swatch: "#fff",
    theme: { ...lightTheme, colors: { ...lightTheme.colors, surface0: "#fffaf0" } },
  };
  const remember = vi.fn<(theme: ContributedTheme) => void>();
  // The plugin's theme is a copy of the light one with the light one's fonts, so this font shows
  // up only if the settings are applied after the theme.
  await appSettingsStore.save({ monoFontFamily: "Fira Code" });
  const { rerender } = render(
    <AppearanceProvider pluginThemes={[dawn]} onSelectPluginTheme={remember}>
      <Choice />
    </AppearanceProvider>,
    { wrapper },
  );
  act(() => screen.getByText("Dawn").click());
  await screen.findByText("chosen");
  expect(remember).toHaveBeenCalledWith(dawn);
  expect(UnistylesRuntime.themeName).toBe("pluginLight");
  expect(UnistylesRuntime.getTheme("pluginLight")).toMatchObject({
    colors: { surface0: "#fffaf0" },
    fontFamily: { mono: "Fira Code, monospace" },
  });

  rerender(
    <AppearanceProvider>
      <Choice />
    </AppearanceProvider>,
  );
  expect(UnistylesRuntime.hasAdaptiveThemes).toBe(true);
  // The choice stays saved while the plugin is missing, so the theme can be found again once it is
  // back.
  expect(await appSettingsStore.load()).toMatchObject({ theme: "plugin", pluginThemeId: dawn.id });
});

/*
 * Checks the way of a plugin's theme from unknown input to the list of themes on offer: what the
 * parser refuses or rewrites, which host supplies a theme that several have, and how a few colours
 * fill a whole theme. The cases vary one valid dark theme, so each failure comes from the one
 * thing changed.
 */
import { expect, test } from "vitest";
import { collectPluginThemes, parsePluginThemeContribution } from "./plugin-themes";

/**
 * Accent is left out, so it falls back to the foreground. The values also cover three, six and
 * eight digits and mixed case.
 */
const colors = {
  background: "#101010",
  foreground: "#fAfAfA",
  raised: "#222",
  control: "#333333",
  border: "#444444",
  mutedForeground: "#aaaaaacc",
  ring: "#555555",
};
const dusk = { id: "dusk", name: "Dusk", appearance: "dark", colors } as const;

test.each([
  ["a blank name", "Too small", { ...dusk, name: "  " }],
  ["a long name", "Too big", { ...dusk, name: "a".repeat(61) }],
  ["a colour of four digits", "Must be a hex color", { ...dusk, colors: { ...colors, ring: "#1234" } }],
  ["a colour that it does not know", "Unrecognized key", { ...dusk, colors: { ...colors, glow: "#123456" } }],
])("refuses %s", (_, message, contribution) => {
  expect(() => parsePluginThemeContribution(contribution)).toThrow(message);
});

test("lists a theme of several hosts once, from the preferred host", () => {
  // Two hosts share "sky/theme/dusk". Host "c" is not among the supported ones, so "old" must not
  // appear at all.
  const plugins = [
    { id: "sky", serverId: "a", themes: [dusk] },
    { id: "sky", serverId: "b", themes: [parsePluginThemeContribution({ ...dusk, name: " Dusk 2 " })] },
    { id: "old", serverId: "c", themes: [dusk] },
  ];
  const collect = (preferred: string | null) => collectPluginThemes(plugins, new Set(["a", "b"]), () => preferred);
  expect(collect(null)).toMatchObject([{ id: "sky/theme/dusk", serverId: "a", name: "Dusk", swatch: "#101010" }]);
  expect(collect("b")).toMatchObject([{ id: "sky/theme/dusk", serverId: "b", name: "Dusk 2" }]);
  // Preferring a host that does not offer the theme falls back to the first one that does.
  expect(collect("c")).toMatchObject([{ serverId: "a" }]);
});

test("takes a short colour in its long form, behind which an opacity can stand", () => {
  // Only "#222" changes; the letter case and the eight digits stay.
  expect(parsePluginThemeContribution(dusk).colors).toEqual({ ...colors, raised: "#222222" });
});

test("makes a whole theme of eight colours", () => {
  const light = { ...dusk, id: "dawn", appearance: "light", colors: { ...colors, accent: "#ff0000" } } as const;
  const plugins = [{ id: "sky", serverId: "a", themes: [dusk, light] }];
  // A set made from a string holds its characters, so this one holds the server id "a".
  const [dark, dawn] = collectPluginThemes(plugins, new Set("a"), () => null).map(({ theme }) => theme);
  expect(dark).toMatchObject({
    colorScheme: "dark",
    colors: { accent: colors.foreground, surfaceSidebar: colors.background, terminal: { black: colors.control } },
  });
  expect(dawn).toMatchObject({
    colorScheme: "light",
    colors: { accent: "#ff0000", surfaceSidebar: colors.control, terminal: { black: colors.foreground } },
  });
});

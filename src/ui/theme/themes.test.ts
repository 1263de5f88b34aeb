/*
 * Measures the colours of each registered theme against the grounds they lie on, and checks the
 * fallbacks and lookups around them. A colour goes from its hex text through channelsOf into
 * contrast, which lays it over its ground and compares the brightness of the two. The two
 * legibility tests gather their failures in a list and compare it with an empty one at the end, so
 * that one run names them all.
 */
import { expect, test } from "vitest";
import { IDENTITY_COLOR_NAMES } from "@/base/identity-color-names";
import { deriveIdentityColorName, identityColor, identityForeground } from "./identity-colors";
import { buildDarkSemanticColors, buildLightSemanticColors } from "./semantic-colors";
import { isSyntaxThemeId, resolveSyntaxColors, SYNTAX_THEME_IDS } from "./syntax-colors";
import { getNextThemePreference, REGISTERED_THEMES, THEME_OPTIONS } from "./theme-options";
import { darkTheme, lightTheme } from "./themes";

/** Red, green, blue and opacity. */
function channelsOf(color: string): number[] {
  const digits = /^#(..)(..)(..)(..)?$/.exec(color)?.slice(1) ?? [];
  // Opacity is moved to the front so that it can have a default: "#ffffff" has no fourth pair and
  // counts as 255, while "#d8847b29" ends in 0x29, which is 41 / 255 or about 0.16.
  const [alpha = 255, ...rgb] = [digits[3], ...digits.slice(0, 3)].map((pair) => pair && Number.parseInt(pair, 16));
  return [...(rgb as number[]), Number(alpha) / 255];
}

/**
 * Relative luminance as WCAG defines it: channels are made linear before they are weighted, so
 * black gives 0 and white 1.
 */
function brightness(channels: readonly number[]): number {
  const [red, green, blue] = channels.map((channel) => {
    const value = channel / 255;
    return value <= 0.03928 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4;
  }) as [number, number, number];
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

function contrast(color: string, ground: string): number {
  const [red, green, blue, alpha] = channelsOf(color) as [number, number, number, number];
  const below = channelsOf(ground);
  // A see-through colour is judged as it looks once mixed with its ground. The ground's own
  // opacity is not read, so it has to be opaque.
  const seen = [red, green, blue].map((channel, index) => channel * alpha + below[index]! * (1 - alpha));
  // Sorted, so that it does not matter which of the two is darker: black on white and white on
  // black both give 1.05 / 0.05, which is 21.
  const [dark, light] = [brightness(seen), brightness(below)].toSorted((a, b) => a - b) as [number, number];
  return (light + 0.05) / (dark + 0.05);
}

test("texts and controls can be told from what they lie on, in every theme", () => {
  const faint: string[] = [];
  for (const [name, { colors }] of Object.entries(REGISTERED_THEMES)) {
    const { surface0, surface1, surface2, surfaceSidebar, popover, terminal } = colors;
    const expectContrast = (least: number, names: (keyof typeof colors)[], grounds: string[]) => {
      for (const each of names)
        for (const ground of grounds) {
          const found = contrast(colors[each] as string, ground);
          if (found < least) faint.push(`${name}: ${each} on ${ground} has ${found.toFixed(1)}`);
        }
    };
    expectContrast(4.5, ["foreground", "foregroundMuted"], [surface0, surface1, surface2, surfaceSidebar, popover]);
    expectContrast(
      4.5,
      ["link", "statusSuccess", "statusWarning", "statusDanger", "statusMerged"],
      [surface0, surface1],
    );
    expectContrast(4.5, ["diffAddition", "diffDeletion"], [surface0]);
    expectContrast(4.5, ["accentForeground"], [colors.accent]);
    expectContrast(4.5, ["destructiveForeground"], [colors.destructive]);
    expectContrast(4.5, ["primaryForeground"], [colors.primary]);
    expectContrast(3, ["accent", "trackOff", "focusRing", "foregroundExtraMuted"], [surface0]);
    // Whatever remains after these four are taken out is held to the limit for text, so a colour
    // added to the terminal is measured unless it is named here.
    const { black: _black, background, cursorAccent: _cursor, selectionBackground: _selection, ...letters } = terminal;
    for (const [what, color] of Object.entries(letters))
      if (contrast(color, background) < 4.5) faint.push(`${name}: terminal ${what} ${color}`);
  }
  expect(faint).toEqual([]);
});

test("code can be read in every theme, and identity colours on every page", () => {
  const faint: string[] = [];
  for (const [name, { colors, colorScheme }] of Object.entries(REGISTERED_THEMES)) {
    // Each syntax theme is resolved for the scheme of the theme at hand, so a new id is measured
    // here without further work.
    const texts = SYNTAX_THEME_IDS.flatMap((id) => Object.entries(resolveSyntaxColors(id, colorScheme)));
    texts.push(...IDENTITY_COLOR_NAMES.map((id): [string, string] => [id, identityForeground(id, colorScheme)]));
    for (const [what, color] of texts)
      if (contrast(color, colors.surface0) < 4.5 || contrast(color, colors.surface1) < 4.5)
        faint.push(`${what} ${color} in ${name}`);
  }
  // These colours take no scheme, so once is enough. Contrast is the same both ways round, so this
  // also covers white letters on them.
  for (const name of IDENTITY_COLOR_NAMES) if (contrast(identityColor(name), "#ffffff") < 4.5) faint.push(name);
  expect(faint).toEqual([]);
});

test("base colours left out are filled in by the scheme's own rule", () => {
  const { surface0, surface1, accent } = darkTheme.colors;
  const base = { ...darkTheme.colors, terminalBlack: "#000000", terminalBrightBlack: "#111111" };
  // Spread last, these overwrite the finished values of darkTheme. The keys are still present, so
  // the builder has to treat undefined like a colour left out.
  const bare = { accentForeground: undefined, foreground: undefined, ring: undefined };
  expect(buildDarkSemanticColors({ ...base, ...bare })).toMatchObject({
    foreground: "#fafafa",
    primary: "#fafafa",
    primaryForeground: surface0,
    ring: "#d4d4d8",
    accentForeground: "#ffffff",
    surfaceWorkspace: surface1,
    success: accent,
    statusDangerTint: "#d8847b29",
    terminal: { foreground: "#fafafa", black: "#000000" },
  });
  // The light rule falls back to surface0, even to the dark one given here, where the dark rule
  // above gives white.
  expect(buildLightSemanticColors({ ...base, accentForeground: undefined }).accentForeground).toBe(surface0);
});

test("the choices of themes", () => {
  const names = THEME_OPTIONS.map(({ name }) => name);
  expect(names.map(getNextThemePreference)).toEqual([...names.slice(1), "light"]);
  // Not being in the list, it has index -1, and (-1 + 1) % 8 is 0.
  expect(getNextThemePreference("plugin")).toBe("light");
  expect(Object.keys(REGISTERED_THEMES)).toHaveLength(9);
  expect(REGISTERED_THEMES).toMatchObject({ pluginLight: lightTheme, pluginDark: darkTheme });
});

test("names from outside find only what is there", () => {
  // Plain objects inherit "constructor", so a lookup that also accepts inherited keys would fail
  // here.
  expect(["one", "constructor", ""].map(isSyntaxThemeId)).toEqual([true, false, false]);
  const derived = new Set(Array.from({ length: 200 }, (_, key) => deriveIdentityColorName(`project-${key}`)));
  expect(derived).toEqual(new Set(IDENTITY_COLOR_NAMES));
  expect(deriveIdentityColorName("ada")).toBe(deriveIdentityColorName("ada"));
});

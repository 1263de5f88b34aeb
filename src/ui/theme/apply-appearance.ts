import { UnistylesRuntime } from "react-native-unistyles";
import type { ClientSettings, ThemePreference } from "../settings/client-settings";
import { toFontStack } from "./font-stack";
import { applyRootUiFont } from "./root-ui-font";
import { DEFAULT_MONO_FONT_STACK, DEFAULT_UI_FONT_STACK, FONT_SIZE } from "./scales";
import { resolveSyntaxColors } from "./syntax-colors";
import { buildTextStyles } from "./text-styles";
import { PLUGIN_THEME_NAMES, REGISTERED_THEMES, THEME_TO_STYLE_THEME, type StyleThemeName } from "./theme-options";
import type { Theme } from "./themes";

function showTheme(name: StyleThemeName): void {
  // The style runtime refuses a theme by name while it follows the system.
  UnistylesRuntime.setAdaptiveThemes(false);
  UnistylesRuntime.setTheme(name);
}

/** Shows the plugin's theme, else the preferred one. A plugin's theme that is not there gives way to the system's. */
export function applyTheme(preference: ThemePreference, pluginTheme: Theme | null): void {
  if (pluginTheme) {
    const name = PLUGIN_THEME_NAMES[pluginTheme.colorScheme];
    UnistylesRuntime.updateTheme(name, () => pluginTheme);
    showTheme(name);
  } else if (preference === "auto" || preference === "plugin") {
    UnistylesRuntime.setAdaptiveThemes(true);
  } else {
    showTheme(THEME_TO_STYLE_THEME[preference]);
  }
}

export type Appearance = Pick<
  ClientSettings,
  "uiFontFamily" | "monoFontFamily" | "uiBaseFontSize" | "contentFontSize" | "codeFontSize" | "syntaxTheme"
>;

/** The themes' font sizes, from the constants and never from sizes that were scaled before. */
function scaleFontSizes({ uiBaseFontSize, contentFontSize, codeFontSize }: Appearance): Theme["fontSize"] {
  const scaled = (size: number) => Math.round((size * uiBaseFontSize) / FONT_SIZE.base);
  return {
    code: codeFontSize,
    content: contentFontSize,
    sm: scaled(FONT_SIZE.sm),
    base: scaled(FONT_SIZE.base),
    lg: scaled(FONT_SIZE.lg),
    xl: scaled(FONT_SIZE.xl),
    "2xl": scaled(FONT_SIZE["2xl"]),
    "3xl": scaled(FONT_SIZE["3xl"]),
    "4xl": scaled(FONT_SIZE["4xl"]),
  };
}

/** Gives every registered theme these fonts, sizes and code colours: any of them may be shown next. */
export function applyAppearance(appearance: Appearance): void {
  const ui = toFontStack(appearance.uiFontFamily) || DEFAULT_UI_FONT_STACK;
  const mono = toFontStack(appearance.monoFontFamily, DEFAULT_MONO_FONT_STACK);
  const fontSize = scaleFontSizes(appearance);
  const names = Object.keys(REGISTERED_THEMES) as StyleThemeName[];
  // The one that is shown comes first.
  for (const name of new Set([UnistylesRuntime.themeName ?? "light", ...names])) {
    UnistylesRuntime.updateTheme(name, (theme) => ({
      ...theme,
      fontFamily: { ui, mono },
      fontSize,
      text: buildTextStyles(fontSize),
      lineHeight: { ...theme.lineHeight, diff: Math.round(appearance.codeFontSize * 1.5) },
      colors: { ...theme.colors, syntax: resolveSyntaxColors(appearance.syntaxTheme, theme.colorScheme) },
    }));
  }
  applyRootUiFont(ui);
}

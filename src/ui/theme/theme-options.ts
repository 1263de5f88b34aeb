import {
  darkClaudeTheme,
  darkGhosttyTheme,
  darkMidnightTheme,
  darkPureBlackTheme,
  darkTheme,
  darkZincTheme,
  lightTheme,
  type Theme,
} from "./themes";

/** The themes as the style runtime knows them; a plugin's theme is shown through one of the last two. */
export const REGISTERED_THEMES = {
  light: lightTheme,
  dark: darkTheme,
  darkZinc: darkZincTheme,
  darkMidnight: darkMidnightTheme,
  darkClaude: darkClaudeTheme,
  darkGhostty: darkGhosttyTheme,
  darkPureBlack: darkPureBlackTheme,
  pluginLight: lightTheme,
  pluginDark: darkTheme,
};

export type StyleThemeName = keyof typeof REGISTERED_THEMES;

export const PLUGIN_THEME_NAMES = { light: "pluginLight", dark: "pluginDark" } as const;

/** The stored preference of someone who chose a plugin's theme. */
export const PLUGIN_THEME_PREFERENCE = "plugin";

export const THEME_TO_STYLE_THEME = {
  light: "light",
  dark: "dark",
  zinc: "darkZinc",
  midnight: "darkMidnight",
  claude: "darkClaude",
  ghostty: "darkGhostty",
  pureBlack: "darkPureBlack",
} as const satisfies Record<string, StyleThemeName>;

type BuiltInThemeName = keyof typeof THEME_TO_STYLE_THEME;

export const THEME_SWATCHES: Record<BuiltInThemeName, string> = {
  light: "#ffffff",
  dark: "#2D8B62",
  zinc: "#808080",
  midnight: "#4A6BA8",
  claude: "#D97757",
  ghostty: "#8caaee",
  pureBlack: "#000000",
};

export interface ThemeOption {
  name: BuiltInThemeName | "auto";
  group: "primary" | "variant";
  /** Absent for "auto", as is what follows: there the system chooses the theme. */
  styleThemeName?: StyleThemeName;
  theme?: Theme;
  swatch?: string;
}

function option(group: ThemeOption["group"], name: BuiltInThemeName): ThemeOption {
  const styleThemeName = THEME_TO_STYLE_THEME[name];
  return { name, group, styleThemeName, theme: REGISTERED_THEMES[styleThemeName], swatch: THEME_SWATCHES[name] };
}

export const THEME_OPTIONS: readonly ThemeOption[] = [
  option("primary", "light"),
  option("primary", "dark"),
  { name: "auto", group: "primary" },
  option("variant", "zinc"),
  option("variant", "midnight"),
  option("variant", "claude"),
  option("variant", "ghostty"),
  option("variant", "pureBlack"),
];

/** The choice after this one, round and round; what is not in the list is followed by the first. */
export function getNextThemePreference(current: string): ThemeOption["name"] {
  const index = THEME_OPTIONS.findIndex(({ name }) => name === current);
  return THEME_OPTIONS[(index + 1) % THEME_OPTIONS.length]!.name;
}

/*
 * Builds the app's themes out of a few base colours each. These pass through the semantic builder
 * of their scheme, which fills in what was left out, and then through buildLightTheme or
 * buildDarkTheme, which add the syntax colours and shadows of the same scheme. Sizes, fonts and
 * spacing come from one shared object, so themes differ only in colours, shadows and scheme. All
 * of it runs once, when the module loads.
 */
import { baseColors } from "./palette";
import {
  BORDER_RADIUS,
  BORDER_WIDTH,
  DEFAULT_MONO_FONT_STACK,
  DEFAULT_UI_FONT_STACK,
  FONT_SIZE,
  FONT_WEIGHT,
  ICON_SIZE,
  LINE_HEIGHT,
  OPACITY,
  SPACING,
} from "./scales";
import { buildDarkSemanticColors, buildLightSemanticColors, type SemanticColors } from "./semantic-colors";
import { buildTextStyles } from "./text-styles";
import { darkHighlightColors, lightHighlightColors, type SyntaxColors } from "./syntax-colors";

export type ColorScheme = "light" | "dark";

/**
 * Spread into each theme, so the nested objects are the same ones everywhere: changing one in
 * place would change all themes.
 */
const scales = {
  spacing: SPACING,
  fontSize: FONT_SIZE,
  text: buildTextStyles(FONT_SIZE),
  fontFamily: { ui: DEFAULT_UI_FONT_STACK, mono: DEFAULT_MONO_FONT_STACK },
  lineHeight: LINE_HEIGHT,
  iconSize: ICON_SIZE,
  fontWeight: FONT_WEIGHT,
  borderRadius: BORDER_RADIUS,
  borderWidth: BORDER_WIDTH,
  opacity: OPACITY,
};

/**
 * The shadow falls straight down, as its width is 0. Android draws from elevation, which is why
 * that is given beside the offset and radius.
 */
function shadow(shadowColor: string, height: number, shadowRadius: number, elevation: number) {
  return { shadowColor, shadowOffset: { width: 0, height }, shadowRadius, elevation };
}

const lightShadow = {
  sm: shadow("rgba(0, 0, 0, 0.02)", 2, 8, 2),
  md: shadow("rgba(0, 0, 0, 0.04)", 4, 16, 4),
  lg: shadow("rgba(0, 0, 0, 0.08)", 8, 24, 8),
};
/**
 * Far more opaque than the light ones, 0.25 against 0.02 for sm, because black hardly shows on a
 * dark ground.
 */
const darkShadow = {
  sm: shadow("rgba(0, 0, 0, 0.25)", 2, 4, 2),
  md: shadow("rgba(0, 0, 0, 0.20)", 4, 8, 8),
  lg: shadow("rgba(0, 0, 0, 0.40)", 12, 24, 8),
};

function buildTheme(
  colorScheme: ColorScheme,
  colors: SemanticColors,
  syntax: SyntaxColors,
  shadows: typeof lightShadow,
) {
  // palette and syntax come after the spread, so they would win over semantic colours of the same
  // name.
  return { colorScheme, colors: { ...colors, palette: baseColors, syntax }, shadow: shadows, ...scales };
}

/**
 * Taken from what buildTheme returns, so a new scale or colour joins the type by itself.
 * Annotating that function with Theme would make the type refer to itself.
 */
export type Theme = ReturnType<typeof buildTheme>;

/**
 * The colours should come from the light semantic builder: SemanticColors does not record its
 * scheme, so the compiler would not notice a mix-up.
 */
export function buildLightTheme(colors: SemanticColors): Theme {
  return buildTheme("light", colors, lightHighlightColors, lightShadow);
}

export function buildDarkTheme(colors: SemanticColors): Theme {
  return buildTheme("dark", colors, darkHighlightColors, darkShadow);
}

/**
 * Surfaces grow darker with their number here, and lighter in the dark themes. foregroundMuted has
 * about 4.8 to 1 on surface2, where the tests ask for 4.5, which leaves little room to lighten it.
 */
export const lightTheme = buildLightTheme(
  buildLightSemanticColors({
    surface0: "#ffffff",
    surface1: "#fafafa",
    surface2: "#f4f4f5",
    surface3: "#e4e4e7",
    surface4: "#d4d4d8",
    surfaceDiffEmpty: "#f6f6f6",
    surfaceSidebar: "#f4f4f5",
    foreground: "#1a1a1e",
    foregroundMuted: "#6b6b74",
    foregroundExtraMuted: "#8a8a93",
    border: "#e4e4e7",
    borderAccent: "#ececf1",
    accent: "#20744A",
    accentBright: "#239956",
    accentForeground: "#ffffff",
    primary: "#18181b",
    primaryForeground: "#fafafa",
    destructive: "#b04138",
    terminalBlack: "#1a1a1e",
    terminalBrightBlack: "#3f3f46",
    ring: "#18181b",
  }),
);

/**
 * foreground, ring and accentForeground are left to the dark builder, which gives "#fafafa",
 * "#d4d4d8" and white. The accent has about 3.02 to 1 on surface0, just above the 3 that the tests
 * ask for, so neither can move much towards the other.
 */
export const darkTheme = buildDarkTheme(
  buildDarkSemanticColors({
    surface0: "#181B1A",
    surface1: "#1E2120",
    surface2: "#272A29",
    surface3: "#434645",
    surface4: "#595B5B",
    surfaceDiffEmpty: "#252827",
    surfaceSidebar: "#141716",
    foregroundMuted: "#A1A5A4",
    foregroundExtraMuted: "#717574",
    border: "#252B2A",
    borderAccent: "#2F3534",
    accent: "#20744A",
    accentBright: "#7ccba0",
    destructive: "#c64f43",
    terminalBlack: "#141716",
    terminalBrightBlack: "#8a8e8d",
  }),
);

/**
 * The accent is nearly white, and the default white on it would have about 1.3 to 1, so a dark
 * accentForeground is given.
 */
export const darkZincTheme = buildDarkTheme(
  buildDarkSemanticColors({
    surface0: "#18181b",
    surface1: "#1f1f22",
    surface2: "#27272a",
    surface3: "#3f3f46",
    surface4: "#52525b",
    surfaceDiffEmpty: "#242427",
    surfaceSidebar: "#131316",
    foregroundMuted: "#a1a1aa",
    foregroundExtraMuted: "#71717a",
    border: "#27272a",
    borderAccent: "#303036",
    accent: "#e4e4e7",
    accentBright: "#fafafa",
    accentForeground: "#18181b",
    destructive: "#c44a4a",
    terminalBlack: "#131316",
    terminalBrightBlack: "#8b8b93",
  }),
);

/**
 * White on this accent has about 4.8 to 1, enough to leave accentForeground to the default.
 */
export const darkMidnightTheme = buildDarkTheme(
  buildDarkSemanticColors({
    surface0: "#161820",
    surface1: "#1c1e27",
    surface2: "#252731",
    surface3: "#3c3e4c",
    surface4: "#535564",
    surfaceDiffEmpty: "#222430",
    surfaceSidebar: "#121420",
    foregroundMuted: "#9a9db0",
    foregroundExtraMuted: "#6b6e82",
    border: "#242636",
    borderAccent: "#2e3040",
    accent: "#3b6fcf",
    accentBright: "#7eaaeb",
    destructive: "#c44a52",
    terminalBlack: "#121420",
    terminalBrightBlack: "#8b8ea1",
  }),
);

/**
 * White would have only about 3.1 to 1 on this accent. The dark accentForeground has about 5.3.
 */
export const darkClaudeTheme = buildDarkTheme(
  buildDarkSemanticColors({
    surface0: "#1f1f1e",
    surface1: "#262523",
    surface2: "#2f2d2b",
    surface3: "#4a4745",
    surface4: "#605d5b",
    surfaceDiffEmpty: "#2a2826",
    surfaceSidebar: "#1a1918",
    foregroundMuted: "#ada9a5",
    foregroundExtraMuted: "#78746f",
    border: "#2c2a27",
    borderAccent: "#36332f",
    accent: "#d97757",
    accentBright: "#e89a7f",
    accentForeground: "#1f1f1e",
    destructive: "#c64a37",
    terminalBlack: "#1a1918",
    terminalBrightBlack: "#96918c",
  }),
);

/**
 * Its surfaces are lighter than those of the other dark themes, so the muted texts are lighter
 * too, to stay readable up to surface2.
 */
export const darkGhosttyTheme = buildDarkTheme(
  buildDarkSemanticColors({
    surface0: "#282c34",
    surface1: "#2f333d",
    surface2: "#383c48",
    surface3: "#4a4f5e",
    surface4: "#5b6175",
    surfaceDiffEmpty: "#323643",
    surfaceSidebar: "#21252d",
    foregroundMuted: "#c8ccd8",
    foregroundExtraMuted: "#a0a4b2",
    border: "#353a47",
    borderAccent: "#3f4454",
    accent: "#89b4fa",
    accentBright: "#b4d0fc",
    accentForeground: "#21252d",
    destructive: "#c44a55",
    terminalBlack: "#21252d",
    terminalBrightBlack: "#a6aab8",
  }),
);

/**
 * In the other dark themes terminalBlack equals surfaceSidebar. Here that is pure black, so a grey
 * is used instead, with about 3 to 1 against it.
 */
export const darkPureBlackTheme = buildDarkTheme(
  buildDarkSemanticColors({
    surface0: "#000000",
    surface1: "#0a0a0a",
    surface2: "#111111",
    surface3: "#202020",
    surface4: "#2d2d2d",
    surfaceDiffEmpty: "#0c0c0c",
    surfaceSidebar: "#000000",
    foregroundMuted: "#a1a1aa",
    foregroundExtraMuted: "#71717a",
    border: "#1c1c1c",
    borderAccent: "#242424",
    accent: "#20744A",
    accentBright: "#7ccba0",
    destructive: "#c44a4a",
    terminalBlack: "#595959",
    terminalBrightBlack: "#8a8a8a",
  }),
);

/**
 * The same object as darkTheme. It stays dark whatever theme is chosen at runtime.
 */
export const theme = darkTheme;

export const SPACING = {
  0: 0,
  0.5: 2,
  1: 4,
  1.5: 6,
  2: 8,
  3: 12,
  4: 16,
  6: 24,
  8: 32,
  12: 48,
  16: 64,
  20: 80,
  24: 96,
  32: 128,
};

/** Where the user's sizes start from: the themes' own copies follow the appearance settings, these never change. */
export const FONT_SIZE = {
  code: 12,
  content: 15,
  sm: 12,
  base: 14,
  lg: 16,
  xl: 18,
  "2xl": 20,
  "3xl": 22,
  "4xl": 26,
};

export const LINE_HEIGHT = { diff: 22 };

export const ICON_SIZE = { xs: 12, sm: 14, md: 16, lg: 20 };

export const FONT_WEIGHT = { normal: "normal", medium: "500", semibold: "600", bold: "bold" } as const;

export const BORDER_RADIUS = { none: 0, sm: 2, base: 4, md: 6, lg: 8, xl: 12, "2xl": 16, full: 9999 };

export const BORDER_WIDTH = { 0: 0, 1: 1, 2: 2 };

export const OPACITY = { 0: 0, 50: 0.5, 100: 1 };

/** Names no font, so that texts take the page's or the phone's. */
export const DEFAULT_UI_FONT_STACK = process.env.EXPO_OS === "web" ? "inherit" : "normal";

/** iPhones know their monospaced font by another name only. */
export const DEFAULT_MONO_FONT_STACK = process.env.EXPO_OS === "ios" ? "ui-monospace" : "monospace";

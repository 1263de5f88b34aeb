/*
 * Holds the colours of highlighted code for every syntax theme, in a light and a dark form. Each
 * form is written as nine hues, which buildSyntaxColors spreads over the sixteen classes that the
 * highlighter gives out. The ids, the options for a picker and the id check are all read from the
 * one table, so a new entry there shows up in each of them. A stored or typed id should pass
 * isSyntaxThemeId before it goes to resolveSyntaxColors, which does no check of its own.
 */
import type { HighlightClass } from "@/base/code/highlight-code";

interface Hues {
  keyword: string;
  string: string;
  /**
   * Attributes take this hue too.
   */
  constant: string;
  /**
   * Links take this hue too.
   */
  function: string;
  /**
   * Meta text takes this hue too.
   */
  type: string;
  /** Properties, tags and headings. */
  name: string;
  /**
   * Escapes within strings take this hue, so that they stand out from the text around them.
   */
  operator: string;
  comment: string;
  /**
   * For variables and punctuation.
   */
  plain: string;
}

/**
 * Has a colour for each class, so a class added to the highlighter fails to compile here until
 * buildSyntaxColors maps it.
 */
export type SyntaxColors = Record<HighlightClass, string>;

/** The colour of each class of highlighted text. */
function buildSyntaxColors(hues: Hues): SyntaxColors {
  // In the light form of "one", an escape gets the operator's "#0176a8" and a heading the name's
  // "#d32e1f".
  return {
    keyword: hues.keyword,
    string: hues.string,
    escape: hues.operator,
    constant: hues.constant,
    comment: hues.comment,
    function: hues.function,
    type: hues.type,
    variable: hues.plain,
    property: hues.name,
    operator: hues.operator,
    punctuation: hues.plain,
    tag: hues.name,
    attribute: hues.constant,
    heading: hues.name,
    link: hues.function,
    meta: hues.type,
  };
}

/** Each colour is at least 4.5 to 1 against every surface that shows code. */
const syntaxThemes = {
  one: {
    label: "One",
    light: buildSyntaxColors({
      keyword: "#a626a4",
      string: "#3e7d3d",
      constant: "#956601",
      function: "#2665f0",
      type: "#966701",
      name: "#d32e1f",
      operator: "#0176a8",
      comment: "#6d6f76",
      plain: "#383a42",
    }),
    dark: buildSyntaxColors({
      keyword: "#c97edf",
      string: "#98c379",
      constant: "#d19a66",
      function: "#61afef",
      type: "#e5c07b",
      name: "#e47d85",
      operator: "#56b6c2",
      comment: "#979ba4",
      plain: "#abb2bf",
    }),
  },
  github: {
    label: "GitHub",
    light: buildSyntaxColors({
      keyword: "#cf222e",
      string: "#0a3069",
      constant: "#0550ae",
      function: "#8250df",
      type: "#953800",
      name: "#0550ae",
      operator: "#cf222e",
      comment: "#68717a",
      plain: "#24292f",
    }),
    dark: buildSyntaxColors({
      keyword: "#ff7b72",
      string: "#a5d6ff",
      constant: "#79c0ff",
      function: "#d2a8ff",
      type: "#ffa657",
      name: "#79c0ff",
      operator: "#ff7b72",
      comment: "#939ca5",
      plain: "#c9d1d9",
    }),
  },
  solarized: {
    label: "Solarized",
    light: buildSyntaxColors({
      keyword: "#667500",
      string: "#207b74",
      constant: "#cb2c79",
      function: "#2074af",
      type: "#8c6a00",
      name: "#2074af",
      operator: "#c24815",
      comment: "#637272",
      plain: "#5e737a",
    }),
    dark: buildSyntaxColors({
      keyword: "#90a600",
      string: "#2dada3",
      constant: "#e279ac",
      function: "#4ca2df",
      type: "#c49500",
      name: "#4ca2df",
      operator: "#ec7b4c",
      comment: "#889fa6",
      plain: "#8e9e9f",
    }),
  },
  catppuccin: {
    label: "Catppuccin",
    light: buildSyntaxColors({
      keyword: "#8839ef",
      string: "#327e22",
      constant: "#c14701",
      function: "#1c64f5",
      type: "#9b6314",
      name: "#d20f39",
      operator: "#0378a6",
      comment: "#6b6e82",
      plain: "#4c4f69",
    }),
    dark: buildSyntaxColors({
      keyword: "#cba6f7",
      string: "#a6e3a1",
      constant: "#fab387",
      function: "#89b4fa",
      type: "#f9e2af",
      name: "#f38ba8",
      operator: "#89dceb",
      comment: "#969aae",
      plain: "#cdd6f4",
    }),
  },
  gruvbox: {
    label: "Gruvbox",
    light: buildSyntaxColors({
      keyword: "#9d0006",
      string: "#77720e",
      constant: "#8f3f71",
      function: "#427b58",
      type: "#996411",
      name: "#076678",
      operator: "#af3a03",
      comment: "#7b6d60",
      plain: "#3c3836",
    }),
    dark: buildSyntaxColors({
      keyword: "#fc6d5c",
      string: "#b8bb26",
      constant: "#d3869b",
      function: "#8ec07c",
      type: "#fabd2f",
      name: "#83a598",
      operator: "#fe8019",
      comment: "#a5998c",
      plain: "#ebdbb2",
    }),
  },
};

export type SyntaxThemeId = keyof typeof syntaxThemes;

/**
 * Object.keys is typed as plain strings, hence the cast. The order is that of the table, from
 * "one" to "gruvbox", and the options below keep it.
 */
export const SYNTAX_THEME_IDS = Object.keys(syntaxThemes) as SyntaxThemeId[];

export interface SyntaxThemeOption {
  id: SyntaxThemeId;
  label: string;
}

export const SYNTAX_THEME_OPTIONS: SyntaxThemeOption[] = SYNTAX_THEME_IDS.map((id) => ({
  id,
  label: syntaxThemes[id].label,
}));

export function isSyntaxThemeId(id: string): id is SyntaxThemeId {
  // Looks at own keys only, so that "toString" or "constructor", which every object inherits, does
  // not pass as a theme.
  return Object.hasOwn(syntaxThemes, id);
}

export function resolveSyntaxColors(id: SyntaxThemeId, colorScheme: "light" | "dark"): SyntaxColors {
  // Hands out the table's own object, the same one on each call, so callers must not change it.
  return syntaxThemes[id][colorScheme];
}

/**
 * The same objects that resolveSyntaxColors returns for "one", for use where no theme has been
 * chosen.
 */
export const lightHighlightColors = syntaxThemes.one.light;
export const darkHighlightColors = syntaxThemes.one.dark;

/*
 * Flattens a style, nested lists included, into key and value pairs and sorts them by name into
 * two plain styles.
 */
import type { StyleProp, TextStyle, ViewStyle } from "react-native";
import { readStyleValues } from "../theme/page-styles";

/**
 * A key that is not listed goes to the box, so a further text property must be added here to reach
 * the text.
 */
const textStyleKeys = new Set([
  "color",
  "fontFamily",
  "fontSize",
  "fontStyle",
  "fontVariant",
  "fontWeight",
  "includeFontPadding",
  "letterSpacing",
  "lineHeight",
  "textAlign",
  "textAlignVertical",
  "textDecorationColor",
  "textDecorationLine",
  "textDecorationStyle",
  "textShadowColor",
  "textShadowOffset",
  "textShadowRadius",
  "textTransform",
  "writingDirection",
]);

/** What the style runtime writes into styles for itself. */
const runtimeKey = /^uni(styles)?_/;

function entriesOf(style: StyleProp<TextStyle>): [string, unknown][] {
  // Order is kept, so the last of two equal keys wins.
  if (Array.isArray(style)) return style.flatMap(entriesOf);
  return style ? Object.entries(readStyleValues(style)) : [];
}

/** Divides one style between the box of a text field and the text in it. */
export function splitFormTextInputStyle(style: StyleProp<TextStyle>): {
  chromeStyle?: ViewStyle;
  inputStyle?: TextStyle;
} {
  if (!style) return {};
  // Empty values are dropped before merging, so a later null does not erase an earlier colour.
  const entries = entriesOf(style).filter(([key, value]) => value != null && !runtimeKey.test(key));
  return {
    chromeStyle: Object.fromEntries(entries.filter(([key]) => !textStyleKeys.has(key))),
    inputStyle: Object.fromEntries(entries.filter(([key]) => textStyleKeys.has(key))),
  };
}

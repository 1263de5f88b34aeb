/*
 * Turns the class of a highlighted run into a text style in the current theme's colours. The dark
 * palette serves only as the list of known names; its colours are not used here.
 */
import type { TextStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { darkHighlightColors } from "@/ui/theme/syntax-colors";
import type { HighlightClass } from "@/base/code/highlight-code";

/**
 * `satisfies` makes a class without an entry a type error.
 */
const styles = StyleSheet.create(({ colors: { syntax } }) => ({
  keyword: { color: syntax.keyword },
  string: { color: syntax.string },
  escape: { color: syntax.escape },
  constant: { color: syntax.constant },
  comment: { color: syntax.comment },
  function: { color: syntax.function },
  type: { color: syntax.type },
  variable: { color: syntax.variable },
  property: { color: syntax.property },
  operator: { color: syntax.operator },
  punctuation: { color: syntax.punctuation },
  tag: { color: syntax.tag },
  attribute: { color: syntax.attribute },
  heading: { color: syntax.heading },
  link: { color: syntax.link },
  meta: { color: syntax.meta },
})) satisfies Record<HighlightClass, TextStyle>;

/** The colour of a run's class; nothing for one that is not known, which then keeps the colour around it. */
export function syntaxTokenStyleFor(style: string | null): TextStyle | undefined {
  // Own keys only: a name that objects inherit, such as "constructor", must not count as a class.
  return style !== null && Object.hasOwn(darkHighlightColors, style) ? styles[style as HighlightClass] : undefined;
}

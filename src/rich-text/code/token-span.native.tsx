/*
 * Draws a run as nested text; one without a class needs no element and stays a string.
 */
import { Text } from "react-native";
import type { HighlightToken } from "@/base/code/highlight-code";
import { syntaxTokenStyleFor } from "./syntax-token-style";

/** A run within a text. */
export function TokenSpan({ text, style }: HighlightToken) {
  return style === null ? text : <Text style={syntaxTokenStyleFor(style)}>{text}</Text>;
}

import { Text, type StyleProp, type TextStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { MatchRange } from "@/base/fuzzy-match";
import { toHighlightSegments } from "./highlight-ranges";

interface Props {
  text: string;
  /** As `findHighlightRanges` gives them. */
  ranges?: readonly MatchRange[];
  style?: StyleProp<TextStyle>;
  numberOfLines?: number;
}

/** A text of a list that is searched, with what was found in it marked. */
export function HighlightedText({ text, ranges, style, numberOfLines }: Props) {
  return (
    <Text style={style} numberOfLines={numberOfLines}>
      {ranges?.length
        ? toHighlightSegments(text, ranges).map((segment) => (
            <Text key={segment.start} style={segment.marked && styles.marked}>
              {segment.text}
            </Text>
          ))
        : text}
    </Text>
  );
}

const styles = StyleSheet.create(({ colors }) => ({
  marked: { backgroundColor: colors.surface3, color: colors.foreground },
}));

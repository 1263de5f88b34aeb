/*
 * Shows code in a card that scrolls up and down and, unless told otherwise, sideways within that.
 * A plain string is split into one text element per line, while other content goes into a single
 * one. While the content grows, the outer scroll view gets the props that let it follow the end.
 */
import type { ReactNode } from "react";
import { Text, View, type StyleProp, type TextStyle, type ViewStyle } from "react-native";
import { ScrollView } from "../scroll-view";
import { useFollowedEnd } from "../use-followed-end";
import { StyleSheet } from "react-native-unistyles";
import { CODE_SURFACE_DATASET } from "./code-surface-dataset";
import { inlineDynamicStyle } from "./inline-dynamic-style";
import { SurfaceCard, type SurfaceCardProps } from "./surface-card";

/**
 * `codeSurface` is left out because the component always sets it.
 */
interface ScrollableCodeSurfaceProps extends Omit<SurfaceCardProps, "codeSurface"> {
  /**
   * Without it the area has no height limit of its own, though it can still shrink inside its
   * parent.
   */
  maxHeight?: number;
  /** The content is growing. Someone who looks at its end goes on seeing the end. */
  isGrowing?: boolean;
  /** Long lines scroll sideways. */
  horizontal?: boolean;
  selectable?: boolean;
  scrollStyle?: StyleProp<ViewStyle>;
  contentContainerStyle?: StyleProp<ViewStyle>;
  textStyle?: StyleProp<TextStyle>;
}

/**
 * `useFollowedEnd` is a hook called inside the JSX, so no condition may be put around it.
 */
export function ScrollableCodeSurface({
  children,
  maxHeight,
  isGrowing = false,
  horizontal = true,
  selectable = true,
  style,
  scrollStyle,
  contentContainerStyle,
  textStyle,
  ...card
}: ScrollableCodeSurfaceProps) {
  // `textStyle` comes last and can override the base look, such as the white space rule that keeps
  // lines unwrapped on a page.
  const code = <Code text={children} selectable={selectable} textStyle={[styles.code, textStyle]} />;
  return (
    <SurfaceCard {...card} codeSurface style={[styles.shrinkable, style]}>
      <ScrollView
        {...useFollowedEnd(isGrowing)}
        nestedScrollEnabled
        showsVerticalScrollIndicator
        style={[styles.shrinkable, maxHeight !== undefined && inlineDynamicStyle({ maxHeight }), scrollStyle]}
      >
        <View style={[styles.content, contentContainerStyle]}>
          {horizontal ? (
            <ScrollView horizontal nestedScrollEnabled showsHorizontalScrollIndicator>
              {code}
            </ScrollView>
          ) : (
            code
          )}
        </View>
      </ScrollView>
    </SurfaceCard>
  );
}

interface CodeProps<Content> {
  text: Content;
  selectable: boolean;
  textStyle: StyleProp<TextStyle>;
}

function Code({ text, selectable, textStyle }: CodeProps<ReactNode>) {
  // Children made of several pieces arrive as an array, not a string, and so take the single text
  // element below.
  if (typeof text === "string") return <PlainCodeText text={text} selectable={selectable} textStyle={textStyle} />;
  return (
    <Text selectable={selectable} style={textStyle} dataSet={CODE_SURFACE_DATASET}>
      {text}
    </Text>
  );
}

interface CodeLine {
  key: string;
  text: string;
}

/**
 * Keys join a line's offset in the text with its length: "a\n\nbc" gives 0:1, 2:0 and 3:2. Equal
 * lines still differ, as the offset grows with each line. When text is appended, finished lines
 * keep their keys, and only a last line that grows gets a new one.
 */
function splitLines(text: string): CodeLine[] {
  let start = 0;
  return text.split("\n").map((line) => {
    const key = `${start}:${line.length}`;
    // The one added is the newline that `split` took away.
    start += line.length + 1;
    return { key, text: line };
  });
}

/** An empty line holds a character without width, so that it is as high as the others. */
const EMPTY_LINE = "\u200B";

/**
 * An empty text draws one blank line, and a text ending in a newline draws a blank line after it.
 */
export function PlainCodeText({ text, selectable, textStyle }: CodeProps<string>) {
  return (
    <View dataSet={CODE_SURFACE_DATASET}>
      {splitLines(text).map((line) => (
        <Text key={line.key} selectable={selectable} style={textStyle} dataSet={CODE_SURFACE_DATASET}>
          {line.text || EMPTY_LINE}
        </Text>
      ))}
    </View>
  );
}

/**
 * The zero `minHeight` lets card and scroll view become smaller than their content; without it a
 * page could refuse to shrink them, and nothing would scroll.
 */
const styles = StyleSheet.create(({ colors, fontFamily, fontSize, spacing }) => ({
  shrinkable: { flexShrink: 1, minHeight: 0 },
  content: { paddingVertical: spacing[3], paddingHorizontal: spacing[4] },
  code: {
    backgroundColor: "transparent",
    fontFamily: fontFamily.mono,
    fontSize: fontSize.code,
    color: colors.foreground,
    lineHeight: 18,
    _web: { whiteSpace: "pre", overflowWrap: "normal" },
  },
}));

/*
 * Renders a screen's title as a heading of one line unless told otherwise; it can shrink within a
 * row, and the caller's style comes last, so it wins.
 */
import { Text, type TextProps } from "react-native";
import { StyleSheet } from "react-native-unistyles";

type Props = Pick<TextProps, "children" | "numberOfLines" | "testID" | "style">;

export function ScreenTitle({ numberOfLines = 1, style, ...text }: Props) {
  return <Text role="heading" {...text} numberOfLines={numberOfLines} style={[styles.title, style]} />;
}

const styles = StyleSheet.create(({ colors, text }) => ({
  title: { flexShrink: 1, minWidth: 0, color: colors.foreground, ...text.body, fontWeight: { xs: "400", md: "300" } },
}));

/*
 * Lets a tool call's detail scroll, with one scroller for each direction: a sideways one for lines
 * that don't wrap, held by an upright one when there is a height limit.
 */
import { ScrollView } from "react-native-gesture-handler";
import type { DetailScrollProps } from "./detail-scroll-props";

export function DetailScroll({ maxHeight, wraps = false, children }: DetailScrollProps) {
  const content = wraps ? (
    children
  ) : (
    <ScrollView horizontal nestedScrollEnabled showsHorizontalScrollIndicator contentContainerStyle={wide}>
      {children}
    </ScrollView>
  );
  if (maxHeight === undefined) return content;
  return (
    <ScrollView nestedScrollEnabled showsVerticalScrollIndicator style={{ maxHeight }}>
      {content}
    </ScrollView>
  );
}

const wide = { minWidth: "100%" } as const;

/*
 * Wraps code in up to two nested scrollers: a sideways one unless the code wraps, and around it an
 * upright one only when a height limit is given. Code that wraps and has no limit comes back bare,
 * with no scroller at all.
 */
import { use } from "react";
import { ScrollView } from "react-native-gesture-handler";
import { useHorizontalScrollReports } from "@/ui/horizontal-scroll";
import type { CodeScrollProps } from "./code-scroll-props";
import { WrappedCode } from "./wrapped-code";

export function CodeScroll({ maxHeight, wraps = false, children }: CodeScrollProps) {
  const isWrapped = use(WrappedCode) || wraps;
  const reports = useHorizontalScrollReports();
  const content = isWrapped ? (
    children
  ) : (
    <ScrollView {...reports} horizontal nestedScrollEnabled showsHorizontalScrollIndicator contentContainerStyle={wide}>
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

/**
 * Code with short lines still fills the scroller's width.
 */
const wide = { minWidth: "100%" } as const;

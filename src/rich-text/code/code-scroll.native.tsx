import { ScrollView } from "react-native-gesture-handler";
import type { CodeScrollProps } from "./code-scroll-props";

export function CodeScroll({ maxHeight, wraps = false, children }: CodeScrollProps) {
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

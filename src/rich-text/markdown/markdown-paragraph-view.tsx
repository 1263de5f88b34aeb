import type { ReactNode } from "react";
import { View, type StyleProp, type ViewStyle } from "react-native";
import { markdownCopyDataSet } from "./markdown-copy";

interface Props {
  paragraphStyle: StyleProp<ViewStyle>;
  /** If so, texts and images stand beside each other in one line. A text alone is as wide as the paragraph. */
  containsImage: boolean;
  children: ReactNode;
}

const beside: ViewStyle = { alignItems: "center", columnGap: 4 };
/** Else a short line of Hebrew or Arabic would stand on the left, and a long one on the right. */
const alone: ViewStyle = { flexDirection: "column", flexWrap: "nowrap", alignItems: "stretch" };

export function MarkdownParagraphView({ paragraphStyle, containsImage, children }: Props) {
  return (
    <View dataSet={markdownCopyDataSet.p} style={[paragraphStyle, containsImage ? beside : alone]}>
      {children}
    </View>
  );
}

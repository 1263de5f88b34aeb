import type { ReactNode } from "react";
import { View, type StyleProp, type ViewStyle } from "react-native";
import { markdownCopyDataSet } from "./markdown-copy";

interface Props {
  paragraphStyle: StyleProp<ViewStyle>;
  /** Its texts and images then stand in the middle of one line. */
  containsImage: boolean;
  children: ReactNode;
}

const beside: ViewStyle = { alignItems: "center", columnGap: 4 };

export function MarkdownParagraphView({ paragraphStyle, containsImage, children }: Props) {
  return (
    <View dataSet={markdownCopyDataSet.p} style={[paragraphStyle, containsImage && beside]}>
      {children}
    </View>
  );
}

import type { ReactNode } from "react";
import { Text, type StyleProp, type TextProps, type TextStyle } from "react-native";
import { CODE_SURFACE_DATASET } from "@/ui/controls/code-surface-dataset";
import { markdownCopyDataSet, type MarkdownCopyTag } from "./markdown-copy";
import { iosMarkdownTextIsSelectable, useMarkdownTextSurface } from "./markdown-text-surface";

const monoDataSet = { ...CODE_SURFACE_DATASET, ...markdownCopyDataSet.code };

interface Props {
  style?: StyleProp<TextStyle>;
  children?: ReactNode;
  onPress?: () => void;
  accessibilityRole?: TextProps["accessibilityRole"];
  /** The span shows code within a line. */
  monoSurface?: boolean;
  /** The markup that it stands for when it is copied. */
  copyTag?: MarkdownCopyTag;
}

/** What all text drawn from markdown is made of, so that it can be selected. */
export function MarkdownTextSpan({ monoSurface, copyTag, ...text }: Props) {
  const surface = useMarkdownTextSurface();
  const selectable = process.env.EXPO_OS !== "ios" || iosMarkdownTextIsSelectable(surface);
  return (
    <Text
      {...text}
      selectable={selectable}
      dataSet={monoSurface ? monoDataSet : copyTag && markdownCopyDataSet[copyTag]}
    />
  );
}

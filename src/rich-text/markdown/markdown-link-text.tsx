import { useState, type ReactNode } from "react";
import { Pressable, Text, type StyleProp, type TextStyle, type ViewStyle } from "react-native";
import { useStableEvent } from "@/ui/use-stable-event";

interface Props {
  style: StyleProp<TextStyle>;
  /** The markup that it stands for when it is copied. */
  dataSet?: Record<string, string>;
  onPress?: () => void;
  onHoverIn?: () => void;
  children: ReactNode;
}

const underlined: TextStyle = { textDecorationLine: "underline" };
/** A long link breaks where its line ends, as the text around it does. The types know no such display. */
const inline = { display: "inline" } as unknown as ViewStyle;

function markdownLinkTextStyle(style: StyleProp<TextStyle>, hovered: boolean): StyleProp<TextStyle> {
  return hovered ? [style, underlined] : style;
}

/** A link on a page. */
export function MarkdownLinkText({ style, dataSet, onPress, onHoverIn, children }: Props) {
  const [hovered, setHovered] = useState(false);
  const enter = useStableEvent(() => {
    setHovered(true);
    onHoverIn?.();
  });
  const leave = useStableEvent(() => setHovered(false));
  return (
    <Pressable accessibilityRole="link" onPress={onPress} onHoverIn={enter} onHoverOut={leave} style={inline}>
      <Text dataSet={dataSet} style={markdownLinkTextStyle(style, hovered)}>
        {children}
      </Text>
    </Pressable>
  );
}

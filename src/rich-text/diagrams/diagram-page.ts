import type { Ref } from "react";
import type { StyleProp, ViewStyle } from "react-native";

/** Sends a message, as JSON, to the page. */
export type SendToPage = (message: string) => void;

export interface DiagramPageProps {
  ref: Ref<SendToPage>;
  /** The page as text. */
  html: string;
  /** The user may scroll and scale what it shows. */
  interactive: boolean;
  onMessage: (text: string) => void;
  style?: StyleProp<ViewStyle>;
}

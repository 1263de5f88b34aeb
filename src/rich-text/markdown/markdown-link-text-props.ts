/*
 * Props shared by the links of phones and of pages.
 */
import type { ReactNode } from "react";
import type { StyleProp, TextStyle } from "react-native";

export interface MarkdownLinkTextProps {
  href: string;
  style: StyleProp<TextStyle>;
  onPress: () => void;
  children: ReactNode;
}

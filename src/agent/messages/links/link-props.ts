/*
 * Types what a rendered markdown link receives: the source to resolve, its text style and its
 * content.
 */
import type { ReactNode } from "react";
import type { StyleProp, TextStyle } from "react-native";
import type { AssistantLinkSource } from "./resolve-file-link";

export interface AssistantMarkdownLinkProps {
  source: AssistantLinkSource;
  style: StyleProp<TextStyle>;
  /** The link shows code. */
  monoSurface?: boolean;
  children: ReactNode;
}

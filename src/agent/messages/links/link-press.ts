import { createContext, use } from "react";
import type { TextProps } from "react-native";

interface LinkPress {
  onPress: () => void;
  accessibilityRole: TextProps["accessibilityRole"];
}

const LinkPressContext = createContext<LinkPress | null>(null);

/** Makes every text within a link press it; without it a press reaches the link around the text. */
export const AssistantLinkPressProvider = LinkPressContext.Provider;

export function useAssistantLinkPress(): LinkPress | null {
  return use(LinkPressContext);
}

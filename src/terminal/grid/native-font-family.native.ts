import { Platform } from "react-native";

/** The person's own font, if they have chosen one. Of a list phones know only the first name. */
export function resolveNativeTerminalFontFamily(fontFamily: string | undefined): string {
  const [first = ""] = fontFamily?.split(",") ?? [];
  return first.trim().replace(/^["']|["']$/g, "") || (Platform.OS === "ios" ? "Menlo" : "monospace");
}

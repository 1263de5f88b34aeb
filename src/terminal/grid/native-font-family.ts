import { Platform } from "react-native";
import { toFontStack } from "@/ui/theme/font-stack";

/** The person's own font, if they have chosen one. Of a list phones know only the first name. */
export function resolveNativeTerminalFontFamily(fontFamily: string | undefined): string {
  return toFontStack(fontFamily ?? "", Platform.OS === "ios" ? "Menlo" : "monospace");
}

import type { GestureResponderEvent } from "react-native";
import { isHttpUrl } from "@/base/http-url";
import { pressWithSpace } from "../controls/press-with-space";
import { useOpenExternalUrl } from "./use-open-external-url";

/** What makes a Pressable a link that leads out of the app. The address makes it one for the keyboard too. */
export function useExternalLink(url: string) {
  const openExternalUrl = useOpenExternalUrl();
  const open = () => openExternalUrl(url);
  return {
    accessibilityRole: "link" as const,
    // A browser's own ways to follow a link ask nobody.
    ...(isHttpUrl(url) && { href: url }),
    onPress(event: GestureResponderEvent) {
      event.preventDefault();
      open();
    },
    onKeyDown: pressWithSpace(open),
  };
}

import { ActivityIndicator as PlatformActivityIndicator, type ActivityIndicatorProps } from "react-native";
import { withUnistyles } from "react-native-unistyles";

/** Takes its colour from the theme too: `uniProps={(theme) => ({ color: theme.colors.accent })}`. */
export const ActivityIndicator = withUnistyles(PlatformActivityIndicator);

/** Only to look at: what is being waited for stands beside it in words. */
export function LoadingSpinner({
  color,
  size = "small",
  style,
}: Pick<ActivityIndicatorProps, "color" | "size" | "style">) {
  return <ActivityIndicator color={color} size={size} style={style} aria-hidden />;
}

import { ActivityIndicator as PlatformActivityIndicator, type ActivityIndicatorProps } from "react-native";
import { withUnistyles } from "react-native-unistyles";
import type { Theme } from "../theme/themes";

/** Takes its colour from the theme too: `uniProps={(theme) => ({ color: theme.colors.accent })}`. */
export const ActivityIndicator = withUnistyles(PlatformActivityIndicator);

const muted = ({ colors }: Theme) => ({ color: colors.foregroundMuted });

/** Only to look at: what is being waited for stands beside it in words. It is muted unless it is given a colour. */
export function LoadingSpinner({
  color,
  size = "small",
  style,
}: Pick<ActivityIndicatorProps, "color" | "size" | "style">) {
  const look = color === undefined ? { uniProps: muted } : { color };
  return <ActivityIndicator {...look} size={size} style={style} aria-hidden />;
}

import { Stack } from "expo-router";
import type { ComponentProps } from "react";
import { useUnistyles } from "react-native-unistyles";

/** The app's stacks: without headers and transitions, on the theme's ground. */
export function ThemedStack({ children }: Pick<ComponentProps<typeof Stack>, "children">) {
  const { colors } = useUnistyles().theme;
  return (
    <Stack
      screenOptions={{ headerShown: false, animation: "none", contentStyle: { backgroundColor: colors.surface0 } }}
    >
      {children}
    </Stack>
  );
}

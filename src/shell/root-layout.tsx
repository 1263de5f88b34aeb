import { Stack } from "expo-router";
import { Providers } from "./providers";

export function RootLayout() {
  return (
    <Providers>
      <Stack screenOptions={{ headerShown: false, animation: "none" }} />
    </Providers>
  );
}

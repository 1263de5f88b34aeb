import { Stack } from "expo-router";
import { AppearanceProvider } from "@/chrome/appearance-provider";
import { Providers } from "./providers";

export function RootLayout() {
  return (
    <Providers>
      <AppearanceProvider>
        <Stack screenOptions={{ headerShown: false, animation: "none" }} />
      </AppearanceProvider>
    </Providers>
  );
}

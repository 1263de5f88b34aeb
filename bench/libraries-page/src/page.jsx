import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { registerRootComponent } from "expo";
import { lazy, Suspense } from "react";
import { ExpoRoot, Stack } from "expo-router";
import { createInstance } from "i18next";
import Rocket from "lucide-react-native/icons/rocket";
import { initReactI18next, useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { StyleSheet } from "react-native-unistyles";
import { z } from "zod";
import { create } from "zustand";

// What no page of this kind can do without, each used once: what the app adds to it is the app's own doing.

StyleSheet.configure({ themes: { light: { ink: "#111" } }, settings: { initialTheme: "light" } });
const styles = StyleSheet.create((theme) => ({ text: { color: theme.ink } }));
const useNames = create(() => z.array(z.string()).parse(["host"]));
void createInstance()
  .use(initReactI18next)
  .init({ lng: "en", resources: { en: { translation: { hello: "Here is {{name}}" } } } });

// For those who measure a list, at "#list".
const PlainList = lazy(() => import("./plain-list.jsx"));

function Screen() {
  const { t } = useTranslation();
  const [name] = useNames();
  return (
    <View>
      <Rocket />
      <Text style={styles.text}>{t("hello", { name })}</Text>
      {location.hash === "#list" && (
        <Suspense>
          <PlainList />
        </Suspense>
      )}
    </View>
  );
}

const routes = {
  "./_layout.tsx": { default: () => <Stack screenOptions={{ headerShown: false }} /> },
  "./index.tsx": { default: Screen },
};
const context = Object.assign((file) => routes[file], {
  keys: () => Object.keys(routes),
  resolve: (file) => file,
  id: "routes",
});

registerRootComponent(() => (
  <QueryClientProvider client={new QueryClient()}>
    <SafeAreaProvider>
      <ExpoRoot context={context} />
    </SafeAreaProvider>
  </QueryClientProvider>
));

import { router } from "expo-router";
import type { ReactNode } from "react";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { BackHeader } from "@/chrome/header/back-header";
import { buildOpenProjectRoute } from "@/navigation/app-routes";
import { ScrollView } from "@/ui/scroll-view";

const goBack = () => (router.canGoBack() ? router.back() : router.replace(buildOpenProjectRoute()));

export function SettingsPage({ title, children }: { title: string; children: ReactNode }) {
  return (
    <View style={styles.screen}>
      <BackHeader title={title} onBack={goBack} />
      <ScrollView contentContainerStyle={styles.content}>{children}</ScrollView>
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing }, { insets }) => ({
  screen: { flex: 1, backgroundColor: colors.surface0 },
  content: {
    width: "100%",
    maxWidth: 720,
    alignSelf: "center",
    padding: spacing[4],
    paddingBottom: insets.bottom + spacing[6],
  },
}));

/*
 * Frames a settings page with a header that leads back and a scrolling column for its content. The
 * kind goes only to returnFromSettings and changes nothing in how the page looks.
 */
import type { ReactNode } from "react";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { BackHeader } from "@/chrome/header/back-header";
import { returnFromSettings, type SettingsView } from "@/replica/opening-workspaces/return-from-settings";
import { ScrollView } from "@/ui/scroll-view";

interface Props {
  title: string;
  /** Decides where the way back leads. */
  kind: Extract<SettingsView["kind"], "root" | "host">;
  children: ReactNode;
}

export function SettingsPage({ title, kind, children }: Props) {
  return (
    <View style={styles.screen}>
      <BackHeader title={title} onBack={() => returnFromSettings({ kind })} />
      <ScrollView contentContainerStyle={styles.content}>{children}</ScrollView>
    </View>
  );
}

/**
 * The column is centred and grows no wider than 720. The bottom padding replaces the general one
 * on that side and adds the screen's inset, so that the last row can be scrolled clear of the
 * system's bar.
 */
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

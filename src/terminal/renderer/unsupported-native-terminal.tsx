import { useEffect } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { TerminalRendererProps } from "./terminal-renderer";

export function UnsupportedNativeTerminal({
  streamKey,
  onRendererReadyChange,
}: Pick<TerminalRendererProps, "streamKey" | "onRendererReadyChange">) {
  const { t } = useTranslation();
  // So that nobody waits for it.
  useEffect(() => onRendererReadyChange?.({ streamKey, isReady: false }), [streamKey, onRendererReadyChange]);
  return (
    <View style={styles.notice}>
      <Text style={styles.text}>{t("workspace.terminal.updateHost")}</Text>
    </View>
  );
}

const styles = StyleSheet.create((theme) => ({
  notice: { flex: 1, alignItems: "center", justifyContent: "center", padding: 24 },
  text: { ...theme.text.body, color: theme.colors.foregroundMuted, textAlign: "center" },
}));

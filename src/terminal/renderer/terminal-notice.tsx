import { useEffect, type ReactNode } from "react";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useStableEvent } from "@/ui/use-stable-event";
import type { TerminalRendererProps, TerminalRendererReadyChange } from "./terminal-renderer";

interface Props extends Pick<TerminalRendererProps, "streamKey" | "onRendererReadyChange"> {
  text: string;
  /** What can be done about it. */
  children?: ReactNode;
}

/** Says why there is no terminal in its place, and reports that none will come. */
export function TerminalNotice({ streamKey, onRendererReadyChange, text, children }: Props) {
  const report = useStableEvent((change: TerminalRendererReadyChange) => onRendererReadyChange?.(change));
  useEffect(() => report({ streamKey, isReady: false, isUnavailable: true }), [streamKey, report]);
  return (
    <View style={styles.notice}>
      <Text role="status" style={styles.text}>
        {text}
      </Text>
      {children}
    </View>
  );
}

const styles = StyleSheet.create((theme) => ({
  notice: { flex: 1, alignItems: "center", justifyContent: "center", gap: theme.spacing[3], padding: 24 },
  text: { ...theme.text.body, color: theme.colors.foregroundMuted, textAlign: "center" },
}));

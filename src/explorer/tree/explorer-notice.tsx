/*
 * Centres one message where the tree would be, with a spinner above it while loading and the
 * caller's children, such as buttons, below it. It holds no state: text and tone come from the
 * caller.
 */
import type { ReactNode } from "react";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { ActivityIndicator } from "@/ui/controls/activity-indicator";
import type { Theme } from "@/ui/theme/themes";

interface Props {
  text: string;
  /**
   * The spinner is hidden from screen readers, since the text already says what is going on.
   */
  isLoading?: boolean;
  /**
   * Adds the danger colour and the alert role, which lets screen readers announce the text
   * unasked.
   */
  isBad?: boolean;
  testID?: string;
  /** What can be done about it. */
  children?: ReactNode;
}

/** In the place of files: why there are none to see. */
export function ExplorerNotice({ text, isLoading = false, isBad = false, testID, children }: Props) {
  return (
    <View testID={testID} style={styles.notice}>
      {isLoading && <ActivityIndicator size="small" uniProps={muted} aria-hidden />}
      <Text role={isBad ? "alert" : undefined} style={[styles.text, isBad && styles.bad]}>
        {text}
      </Text>
      {children}
    </View>
  );
}

const muted = ({ colors }: Theme) => ({ color: colors.foregroundMuted });

/**
 * `bad` is laid over `text`, so it needs to name only the colour.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  notice: { flex: 1, alignItems: "center", justifyContent: "center", gap: spacing[3], padding: spacing[4] },
  text: { color: colors.foregroundMuted, textAlign: "center", ...text.body },
  bad: { color: colors.statusDanger },
}));

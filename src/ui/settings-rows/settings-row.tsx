/*
 * Lays out one line of a settings card: an optional leading element, then the label with its hint
 * and error below, then the control. The other rows that hold a control pass their label and texts
 * through to it and put the control in as children, so a change of layout here reaches them all.
 */
import type { ReactNode } from "react";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { settingsStyles } from "./settings-styles";

export interface SettingsRowProps {
  label: string;
  /** Before all the text. */
  leading?: ReactNode;
  /** Right after the label, on its line. */
  labelAccessory?: ReactNode;
  /**
   * A string is drawn as muted text, and an empty one draws nothing; any other node is placed as
   * it is and brings its own style.
   */
  hint?: ReactNode;
  /**
   * An empty string counts as no error, so a caller can pass the result of a check unchanged. A
   * text is announced as an alert.
   */
  error?: string;
  /** The control. */
  children?: ReactNode;
  testID?: string;
}

export function SettingsRow({ label, leading, labelAccessory, hint, error, children, testID }: SettingsRowProps) {
  return (
    <View testID={testID} style={[settingsStyles.row, styles.row]}>
      {leading && <View style={styles.leading}>{leading}</View>}
      <View style={styles.text}>
        {labelAccessory ? (
          <View style={styles.title}>
            <Text style={[settingsStyles.rowTitle, styles.label]}>{label}</Text>
            {labelAccessory}
          </View>
        ) : (
          <Text style={settingsStyles.rowTitle}>{label}</Text>
        )}
        {typeof hint === "string" ? !!hint && <Text style={settingsStyles.rowHint}>{hint}</Text> : hint}
        {!!error && (
          <Text accessibilityRole="alert" style={settingsStyles.rowError}>
            {error}
          </Text>
        )}
      </View>
      {children && <View style={styles.control}>{children}</View>}
    </View>
  );
}

/**
 * The text's basis of 160 decides when a narrow row wraps: a control 104 wide stays beside the
 * label while there is room for 264 plus margin and gap, and drops below it otherwise.
 */
const styles = StyleSheet.create((theme) => ({
  // In a narrow window a control that does not fit beside the label drops below it.
  row: { flexWrap: { xs: "wrap", md: "nowrap" }, gap: { xs: theme.spacing[3], md: 0 } },
  leading: { marginRight: theme.spacing[3] },
  text: { flexGrow: 1, flexShrink: 1, flexBasis: 160, marginRight: theme.spacing[3] },
  title: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", gap: theme.spacing[2] },
  label: { flexShrink: 1, minWidth: 0 },
  control: { flexShrink: 1, maxWidth: "100%" },
}));

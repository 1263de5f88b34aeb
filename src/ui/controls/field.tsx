import { createContext, type ReactNode } from "react";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";

interface FieldProps {
  label: string;
  /** At the right end of the label's line. */
  trailing?: ReactNode;
  /** The control. */
  children: ReactNode;
  hint?: string;
  /** Takes the hint's place. */
  error?: string;
  testID?: string;
}

/** Names the text field within, for assistive technology. */
export const FieldLabelContext = createContext<string | undefined>(undefined);

export function Field({ label, trailing, children, hint, error, testID }: FieldProps) {
  return (
    <View testID={testID} style={styles.field}>
      <View style={styles.labelLine}>
        <Text style={styles.label}>{label}</Text>
        {trailing}
      </View>
      <FieldLabelContext value={label}>{children}</FieldLabelContext>
      {error ? (
        <Text accessibilityRole="alert" numberOfLines={1} testID={testID && `${testID}-error`} style={styles.error}>
          {error}
        </Text>
      ) : (
        !!hint && (
          <Text testID={testID && `${testID}-hint`} style={styles.hint}>
            {hint}
          </Text>
        )
      )}
    </View>
  );
}

const styles = StyleSheet.create((theme) => ({
  field: { gap: theme.spacing[2] },
  labelLine: { flexDirection: "row", alignItems: "center", justifyContent: "space-between", gap: theme.spacing[2] },
  label: {
    flexShrink: 1,
    color: theme.colors.foregroundMuted,
    ...theme.text.body,
  },
  hint: {
    color: theme.colors.foregroundMuted,
    ...theme.text.caption,
  },
  error: {
    // The pale red could not be read on a light page.
    color: theme.colorScheme === "light" ? theme.colors.statusDanger : theme.colors.palette.red[300],
    ...theme.text.caption,
  },
}));

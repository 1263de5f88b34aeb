import { createContext, useId, useMemo, type ReactNode } from "react";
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

interface FieldTexts {
  label?: string;
  /** The id of the text that says what is wrong. */
  errorId?: string;
}

/** What the text field within tells assistive technology. */
export const FieldContext = createContext<FieldTexts>({});

export function Field({ label, trailing, children, hint, error, testID }: FieldProps) {
  const id = useId();
  const texts = useMemo(() => ({ label, errorId: error ? id : undefined }), [label, error, id]);
  return (
    <View testID={testID} style={styles.field}>
      <View style={styles.labelLine}>
        <Text style={styles.label}>{label}</Text>
        {trailing}
      </View>
      <FieldContext value={texts}>{children}</FieldContext>
      {error ? (
        <Text id={id} accessibilityRole="alert" testID={testID && `${testID}-error`} style={styles.error}>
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

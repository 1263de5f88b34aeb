import type { ReactNode } from "react";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { Button, type ButtonIcon } from "@/ui/controls/button";

export function ConnectionForm({ helper, children }: { helper: string; children: ReactNode }) {
  return (
    <View style={styles.form}>
      <Text style={styles.helper}>{helper}</Text>
      {children}
    </View>
  );
}

/** May take several lines. */
export function ConnectionFormError({ children }: { children: string }) {
  return (
    children && (
      <Text role="alert" selectable style={styles.error}>
        {children}
      </Text>
    )
  );
}

interface ActionsProps {
  cancelLabel: string;
  submitLabel: string;
  busyLabel: string;
  icon: ButtonIcon;
  isBusy: boolean;
  onCancel: () => void;
  onSubmit: () => void;
}

export function ConnectionFormActions({ isBusy, icon, onCancel, onSubmit, ...labels }: ActionsProps) {
  return (
    <View style={styles.actions}>
      <Button style={styles.action} disabled={isBusy} onPress={onCancel}>
        {labels.cancelLabel}
      </Button>
      <Button
        variant="default"
        style={styles.action}
        leftIcon={icon}
        loading={isBusy}
        accessibilityLabel={labels.submitLabel}
        onPress={onSubmit}
      >
        {isBusy ? labels.busyLabel : labels.submitLabel}
      </Button>
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  form: { gap: spacing[4] },
  helper: { color: colors.foregroundMuted, ...text.body },
  error: { color: colors.statusDanger, ...text.body },
  actions: { flexDirection: "row", gap: spacing[3], paddingTop: spacing[2] },
  action: { flex: 1 },
}));

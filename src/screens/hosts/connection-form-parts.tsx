/*
 * Provides the body and the footer of a form that adds a host. The two are separate so that the
 * footer can stand outside the part that scrolls. They meet in the owner, which passes the footer
 * the attempt and the ref that holds the form's submit handler.
 */
import type { ReactNode, RefObject } from "react";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { Button, type ButtonIcon } from "@/ui/controls/button";
import type { SingleAttempt } from "./use-single-attempt";

export function ConnectionForm({ helper, children }: { helper: string; children: ReactNode }) {
  return (
    <View style={styles.form}>
      <Text style={styles.helper}>{helper}</Text>
      {children}
    </View>
  );
}

interface FooterProps {
  attempt: SingleAttempt;
  cancelLabel: string;
  submitLabel: string;
  busyLabel: string;
  icon: ButtonIcon;
  onCancel: () => void;
  /** What the form has put there. */
  submit: RefObject<(() => void) | null>;
}

/** Stays in sight below the form, whatever its length: what has failed, and the way on and out. */
export function ConnectionFormFooter({ attempt, icon, onCancel, submit, ...labels }: FooterProps) {
  // Both buttons go through unlessBusy in addition to their disabled or loading look. The submit
  // ref is read on the press, so the handler that it holds then is the one that runs, and an empty
  // ref does nothing. The accessibility label stays the same while the visible text changes to the
  // busy one.
  const { isBusy, error, unlessBusy } = attempt;
  return (
    <View style={styles.footer}>
      {error && (
        <Text role="alert" selectable style={styles.error}>
          {error}
        </Text>
      )}
      <View style={styles.actions}>
        <Button style={styles.action} disabled={isBusy} onPress={() => unlessBusy(onCancel)}>
          {labels.cancelLabel}
        </Button>
        <Button
          variant="default"
          style={styles.action}
          leftIcon={icon}
          loading={isBusy}
          accessibilityLabel={labels.submitLabel}
          onPress={() => unlessBusy(() => submit.current?.())}
        >
          {isBusy ? labels.busyLabel : labels.submitLabel}
        </Button>
      </View>
    </View>
  );
}

/**
 * Equal flex gives the two buttons the same width.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  form: { gap: spacing[4] },
  helper: { color: colors.foregroundMuted, ...text.body },
  error: { color: colors.statusDanger, ...text.body },
  footer: { flex: 1, gap: spacing[3] },
  actions: { flexDirection: "row", gap: spacing[3] },
  action: { flex: 1 },
}));

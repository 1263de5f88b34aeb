import { createContext, use, useEffect, useImperativeHandle, useRef, type ReactNode, type RefObject } from "react";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { Button, type ButtonIcon } from "@/ui/controls/button";
import { AdaptiveModalSheet } from "@/ui/sheets/adaptive-modal-sheet";
import type { SavedHostInfo } from "./saved-host-info";
import { useOpenings } from "./use-openings";
import { useSingleAttempt, type SingleAttempt } from "./use-single-attempt";

/** Of every dialog that adds a host. */
export interface AddHostFormProps {
  visible: boolean;
  onClose: () => void;
  /** Left out: as `onClose`. */
  onCancel?: (() => void) | undefined;
  onSaved?: ((host: SavedHostInfo) => void) | undefined;
}

interface Props extends Omit<AddHostFormProps, "onSaved"> {
  title: string;
  helper: string;
  icon: ButtonIcon;
  cancelLabel: string;
  submitLabel: string;
  busyLabel: string;
  snapPoints?: string[];
  /** The form. Each opening has a fresh one. */
  children: ReactNode;
}

interface OpenForm {
  attempt: SingleAttempt;
  /** What the button below the form does. */
  submit: RefObject<(() => void) | null>;
}

const OpenFormContext = createContext<OpenForm | null>(null);

function useOpenForm(): OpenForm {
  const form = use(OpenFormContext);
  if (!form) throw new Error("A form that adds a host stands in a ConnectionFormModal.");
  return form;
}

/** For the form: its attempts to connect, which the dialog shows. */
export const useConnectionAttempt = (): SingleAttempt => useOpenForm().attempt;

/** For the form: what the button below it does. */
export function useSubmitButton(submit: () => void): void {
  useImperativeHandle(useOpenForm().submit, () => submit);
}

/** The frame of a form that adds a host. It stays open, whatever is pressed, while an attempt runs. */
export function ConnectionFormModal({ visible, onClose, onCancel = onClose, ...props }: Props) {
  const { title, helper, icon, cancelLabel, submitLabel, busyLabel, snapPoints, children } = props;
  const attempt = useSingleAttempt();
  const submit = useRef<() => void>(null);
  const { isBusy, error, setError, unlessBusy } = attempt;
  useEffect(() => {
    if (visible) setError("");
  }, [visible, setError]);
  return (
    <AdaptiveModalSheet
      header={{ title }}
      visible={visible}
      onClose={() => unlessBusy(onClose)}
      isClosable={!isBusy}
      {...(snapPoints && { snapPoints })}
      footer={
        // In sight whatever the form's length: what has failed, and the way on and out.
        <View style={styles.footer}>
          {error && (
            <Text role="alert" selectable style={styles.error}>
              {error}
            </Text>
          )}
          <View style={styles.actions}>
            <Button style={styles.action} disabled={isBusy} onPress={() => unlessBusy(onCancel)}>
              {cancelLabel}
            </Button>
            <Button
              variant="default"
              style={styles.action}
              leftIcon={icon}
              loading={isBusy}
              accessibilityLabel={submitLabel}
              onPress={() => unlessBusy(() => submit.current?.())}
            >
              {isBusy ? busyLabel : submitLabel}
            </Button>
          </View>
        </View>
      }
    >
      <OpenFormContext key={useOpenings(visible)} value={{ attempt, submit }}>
        <View style={styles.form}>
          <Text style={styles.helper}>{helper}</Text>
          {children}
        </View>
      </OpenFormContext>
    </AdaptiveModalSheet>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  form: { gap: spacing[4] },
  helper: { color: colors.foregroundMuted, ...text.body },
  error: { color: colors.statusDanger, ...text.body },
  footer: { flex: 1, gap: spacing[3] },
  actions: { flexDirection: "row", gap: spacing[3] },
  action: { flex: 1 },
}));

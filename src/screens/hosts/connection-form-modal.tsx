import { createContext, use, useImperativeHandle, useRef, type ReactNode, type RefObject } from "react";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { ButtonIcon } from "@/ui/controls/button";
import { AdaptiveModalSheet } from "@/ui/sheets/adaptive-modal-sheet";
import { SheetButtons } from "@/ui/sheets/sheet-buttons";
import { useOpening } from "@/ui/sheets/use-opening";
import { useSingleAttempt, type SingleAttempt } from "@/ui/use-single-attempt";
import type { SavedHostInfo } from "./saved-host-info";

/** Of every dialog that adds a host. */
export interface AddHostFormProps {
  visible: boolean;
  onClose: () => void;
  /** `onClose` when left out. */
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
  const { key } = useOpening(visible, () => setError(""));
  return (
    <AdaptiveModalSheet
      header={{ title }}
      visible={visible}
      onClose={onClose}
      isClosable={!isBusy}
      {...(snapPoints && { snapPoints })}
      footer={
        <SheetButtons
          error={error}
          cancel={{ disabled: isBusy, onPress: onCancel, children: cancelLabel }}
          leftIcon={icon}
          loading={isBusy}
          accessibilityLabel={submitLabel}
          onPress={() => unlessBusy(() => submit.current?.())}
        >
          {isBusy ? busyLabel : submitLabel}
        </SheetButtons>
      }
    >
      <OpenFormContext key={key} value={{ attempt, submit }}>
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
}));

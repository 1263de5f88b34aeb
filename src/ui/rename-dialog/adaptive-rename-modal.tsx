import { useEffect, useId, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { Button } from "../controls/button";
import { FieldContext } from "../controls/field";
import { FormTextInput } from "../controls/form-text-input";
import { AdaptiveModalSheet } from "../sheets/adaptive-modal-sheet";
import { useOpening } from "../sheets/use-opening";
import type { EditingTextInputHandle } from "../text-input/editing-text-input-props";
import { useSingleAttempt, type SingleAttempt } from "../use-single-attempt";
import { useValueWhile } from "../use-value-while";

interface Props {
  visible: boolean;
  title: string;
  initialValue: string;
  placeholder?: string;
  submitLabel?: string;
  /** Answer by setting `visible` to false. */
  onClose: () => void;
  /** Gets the text as it was typed. When it fails, the dialog stays and says why. */
  onSubmit: (text: string) => Promise<void>;
  /** Says what is wrong with a text that is not blank. */
  validate?: (text: string) => string | null;
  maxLength?: number;
  testID?: string;
}

/** Asks for another name: in a card, or in a sheet where there is little room. */
export function AdaptiveRenameModal({ visible, title, initialValue, onClose, testID, ...form }: Props) {
  const attempt = useSingleAttempt();
  const [isTouched, setTouched] = useState(false);
  const { key } = useOpening(visible, () => {
    setTouched(false);
    attempt.setError("");
  });
  // The name may change elsewhere meanwhile. What the person has typed stays.
  const startingValue = useValueWhile(visible && !isTouched, initialValue);
  return (
    <AdaptiveModalSheet
      header={{ title }}
      visible={visible}
      onClose={onClose}
      isClosable={!attempt.isBusy}
      testID={testID}
    >
      {/* Whenever it opens, it begins with the name as it is then. */}
      <RenameForm
        key={`${key}:${startingValue}`}
        {...form}
        initialValue={startingValue}
        title={title}
        testID={testID}
        attempt={attempt}
        onTouch={setTouched}
        onClose={onClose}
      />
    </AdaptiveModalSheet>
  );
}

interface FormProps extends Omit<Props, "visible"> {
  attempt: SingleAttempt;
  /** Told whether the text is another than at the start. */
  onTouch: (isTouched: boolean) => void;
}

/** The dialog has to be there first. */
const FOCUS_DELAY_MS = 50;

function RenameForm({ title, initialValue, onClose, onSubmit, validate, attempt, ...props }: FormProps) {
  const { t } = useTranslation();
  const [text, setText] = useState(initialValue);
  const { isBusy: isSaving, error, setError, run } = attempt;
  const errorId = useId();
  const field = useRef<EditingTextInputHandle>(null);
  useEffect(() => {
    const timer = setTimeout(() => {
      field.current?.focus();
      const { length } = initialValue;
      if (length > 0) field.current?.replaceText(initialValue, { start: 0, end: length });
    }, FOCUS_DELAY_MS);
    return () => clearTimeout(timer);
  }, [initialValue]);

  const problem = text.trim() ? (validate?.(text) ?? null) : t("common.errors.nameRequired");
  const isUnchanged = text === initialValue;

  function submit(): void {
    if (isSaving || isUnchanged) return;
    if (problem) return setError(problem);
    void run(async () => {
      await onSubmit(text);
      onClose();
    }, t("common.errors.unableToSave"));
  }

  const { testID, submitLabel = t("renameModal.rename") } = props;
  const idOf = (part: string) => testID && `${testID}-${part}`;
  return (
    <View style={styles.form}>
      <FieldContext value={error ? { errorId } : {}}>
        <FormTextInput
          ref={field}
          initialValue={initialValue}
          accessibilityLabel={title}
          placeholder={props.placeholder}
          maxLength={props.maxLength}
          editable={!isSaving}
          autoCapitalize="none"
          autoCorrect={false}
          testID={idOf("input")}
          onChangeText={(typed) => {
            setText(typed);
            props.onTouch(typed !== initialValue);
            setError("");
          }}
          onSubmitEditing={submit}
        />
      </FieldContext>
      {error && (
        <Text id={errorId} role="alert" style={styles.error} testID={idOf("error")}>
          {error}
        </Text>
      )}
      <View style={styles.buttons}>
        <Button size="sm" style={styles.button} disabled={isSaving} testID={idOf("cancel")} onPress={onClose}>
          {t("common.actions.cancel")}
        </Button>
        <Button
          size="sm"
          variant="default"
          style={styles.button}
          disabled={isUnchanged || problem !== null}
          loading={isSaving}
          testID={idOf("submit")}
          onPress={submit}
        >
          {isSaving ? t("renameModal.saving") : submitLabel}
        </Button>
      </View>
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  form: { gap: spacing[3] },
  error: { color: colors.statusDanger, ...text.caption },
  buttons: { flexDirection: "row", gap: spacing[2] },
  button: { flex: 1 },
}));

import { useEffect, useId, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { toErrorMessage } from "@/base/error-message";
import { Button } from "../controls/button";
import { FieldContext } from "../controls/field";
import { FormTextInput } from "../controls/form-text-input";
import { AdaptiveModalSheet } from "../sheets/adaptive-modal-sheet";
import type { EditingTextInputHandle } from "../text-input/editing-text-input-props";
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
  const [isSaving, setSaving] = useState(false);
  const [opened, setOpened] = useState({ visible, count: 0 });
  const [isTouched, setTouched] = useState(false);
  if (visible !== opened.visible) {
    setOpened({ visible, count: opened.count + Number(visible) });
    if (visible) setTouched(false);
  }
  // The name may change elsewhere meanwhile. What the person has typed stays.
  const startingValue = useValueWhile(visible && !isTouched, initialValue);
  const close = () => !isSaving && onClose();
  return (
    <AdaptiveModalSheet header={{ title }} visible={visible} onClose={close} isClosable={!isSaving} testID={testID}>
      {/* Whenever it opens, it begins with the name as it is then. */}
      <RenameForm
        key={`${opened.count}:${startingValue}`}
        {...form}
        initialValue={startingValue}
        title={title}
        testID={testID}
        isSaving={isSaving}
        setSaving={setSaving}
        onTouch={setTouched}
        onClose={onClose}
      />
    </AdaptiveModalSheet>
  );
}

interface FormProps extends Omit<Props, "visible"> {
  isSaving: boolean;
  setSaving: (isSaving: boolean) => void;
  /** Told whether the text is another than at the start. */
  onTouch: (isTouched: boolean) => void;
}

/** The dialog has to be there first. */
const FOCUS_DELAY_MS = 50;

function RenameForm({ title, initialValue, onClose, onSubmit, validate, isSaving, setSaving, ...props }: FormProps) {
  const { t } = useTranslation();
  const [text, setText] = useState(initialValue);
  const [error, setError] = useState<string | null>(null);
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

  async function submit(): Promise<void> {
    if (isSaving || isUnchanged) return;
    if (problem) return setError(problem);
    setSaving(true);
    try {
      await onSubmit(text);
      onClose();
    } catch (failure) {
      setError(toErrorMessage(failure) || t("common.errors.unableToSave"));
    } finally {
      setSaving(false);
    }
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
            setError(null);
          }}
          onSubmitEditing={() => void submit()}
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
          onPress={() => void submit()}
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

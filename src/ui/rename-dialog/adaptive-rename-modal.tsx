import { useEffect, useId, useRef, useState, type ComponentProps } from "react";
import { useTranslation } from "react-i18next";
import { Text } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { FieldContext } from "../controls/field";
import { FormTextInput } from "../controls/form-text-input";
import { AdaptiveModalSheet } from "../sheets/adaptive-modal-sheet";
import { SheetButtons } from "../sheets/sheet-buttons";
import { useOpening } from "../sheets/use-opening";
import type { EditingTextInputHandle } from "../text-input/editing-text-input-props";
import { useSingleAttempt } from "../use-single-attempt";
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
export function AdaptiveRenameModal({ visible, title, initialValue, onClose, onSubmit, validate, ...props }: Props) {
  const { t } = useTranslation();
  const errorId = useId();
  const { isBusy: isSaving, error, setError, run } = useSingleAttempt();
  /** Null as long as it is the name as it was. */
  const [typed, setTyped] = useState<string | null>(null);
  const { key } = useOpening(visible, () => {
    setTyped(null);
    setError("");
  });
  // The name may change elsewhere meanwhile. What the person has typed stays.
  const startingValue = useValueWhile(visible && typed === null, initialValue);
  const text = typed ?? startingValue;
  const problem = text.trim() ? (validate?.(text) ?? null) : t("common.errors.nameRequired");

  function submit(): void {
    if (isSaving || typed === null) return;
    if (problem) return setError(problem);
    void run(async () => {
      await onSubmit(text);
      onClose();
    }, t("common.errors.unableToSave"));
  }

  const { testID, submitLabel = t("renameModal.rename") } = props;
  const idOf = (part: string) => testID && `${testID}-${part}`;
  return (
    <AdaptiveModalSheet
      header={{ title }}
      visible={visible}
      onClose={onClose}
      isClosable={!isSaving}
      testID={testID}
      footer={
        <SheetButtons
          isTight
          size="sm"
          cancel={{ size: "sm", disabled: isSaving, testID: idOf("cancel"), onPress: onClose }}
          disabled={typed === null || problem !== null}
          loading={isSaving}
          testID={idOf("submit")}
          onPress={submit}
        >
          {isSaving ? t("renameModal.saving") : submitLabel}
        </SheetButtons>
      }
    >
      <FieldContext value={error ? { errorId } : {}}>
        {/* Whenever it opens, it begins with the name as it is then. */}
        <NameField
          key={`${key}:${startingValue}`}
          initialValue={startingValue}
          accessibilityLabel={title}
          placeholder={props.placeholder}
          maxLength={props.maxLength}
          editable={!isSaving}
          testID={idOf("input")}
          onChangeText={(next) => {
            setTyped(next === startingValue ? null : next);
            setError("");
          }}
          onSubmitEditing={submit}
        />
      </FieldContext>
      {error !== "" && (
        <Text id={errorId} role="alert" style={styles.error} testID={idOf("error")}>
          {error}
        </Text>
      )}
    </AdaptiveModalSheet>
  );
}

/** The dialog has to be there first. */
const FOCUS_DELAY_MS = 50;

function NameField({ initialValue, ...input }: ComponentProps<typeof FormTextInput> & { initialValue: string }) {
  const field = useRef<EditingTextInputHandle>(null);
  useEffect(() => {
    const timer = setTimeout(() => {
      field.current?.focus();
      const { length } = initialValue;
      // On a busy device somebody may have typed by now.
      const isUntouched = field.current?.getText() === initialValue;
      if (isUntouched && length > 0) field.current?.replaceText(initialValue, { start: 0, end: length });
    }, FOCUS_DELAY_MS);
    return () => clearTimeout(timer);
  }, [initialValue]);
  return <FormTextInput {...input} ref={field} initialValue={initialValue} autoCapitalize="none" autoCorrect={false} />;
}

const styles = StyleSheet.create(({ colors, text }) => ({
  error: { color: colors.statusDanger, ...text.caption },
}));

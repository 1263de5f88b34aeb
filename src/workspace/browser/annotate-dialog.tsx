/*
 * Shows a sheet in which the person writes a comment on an element picked from a page.
 * AnnotateDialog decides whether the sheet is up, and the form inside holds the text and the state
 * of the attempt. Attaching doesn't call onClose: the owner ends the dialog by setting the element
 * to null.
 */
import { useRef } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { Alert } from "@/ui/controls/alert";
import { Button } from "@/ui/controls/button";
import { FormTextInput } from "@/ui/controls/form-text-input";
import { AdaptiveModalSheet } from "@/ui/sheets/adaptive-modal-sheet";
import { useOpening } from "@/ui/sheets/use-opening";
import type { EditingTextInputHandle } from "@/ui/text-input/editing-text-input-props";
import { useSingleAttempt } from "@/ui/use-single-attempt";
import type { PickedElement } from "./picked-element";

interface Props {
  /** Null: nothing is being said about any. */
  element: PickedElement | null;
  onClose: () => void;
  /** The dialog stays when it fails. */
  onAttach: (comment: string) => Promise<void>;
}

/** Asks what an agent is to know about an element of a page. */
export function AnnotateDialog({ element, onClose, onAttach }: Props) {
  const { t } = useTranslation();
  // The form draws `shown` and not `element`, since the latter is null as soon as the dialog is to
  // close.
  const { shown, visible } = useOpening(element);
  return (
    <AdaptiveModalSheet header={{ title: t("workspace.browser.annotate.title") }} visible={visible} onClose={onClose}>
      {shown && <AnnotateForm element={shown} onClose={onClose} onAttach={onAttach} />}
    </AdaptiveModalSheet>
  );
}

function AnnotateForm({ element, onClose, onAttach }: Omit<Props, "element"> & { element: PickedElement }) {
  const { t } = useTranslation();
  // The text stays in the field and is read through this handle when it is sent, so typing doesn't
  // render the form again.
  const field = useRef<EditingTextInputHandle>(null);
  const { isBusy: isSaving, error, run } = useSingleAttempt();
  // Both the button and the Enter key come here: with submitBehavior "submit" the field submits on
  // Enter although it is multiline. A failure shows up as `error` above the buttons, with the text
  // still in the field for another try.
  const attach = () => void run(() => onAttach(field.current?.getText() ?? ""));
  return (
    <View style={styles.form}>
      <Text style={styles.element} numberOfLines={2}>
        {`<${element.tag}> ${element.text}`}
      </Text>
      <FormTextInput
        ref={field}
        multiline
        autoFocus
        submitBehavior="submit"
        accessibilityLabel={t("workspace.browser.annotate.placeholder")}
        placeholder={t("workspace.browser.annotate.placeholder")}
        onSubmitEditing={attach}
        style={styles.field}
      />
      {error && <Alert size="xs" variant="error" title={error} />}
      <View style={styles.buttons}>
        <Button size="sm" style={styles.button} disabled={isSaving} onPress={onClose}>
          {t("workspace.browser.annotate.cancel")}
        </Button>
        <Button size="sm" variant="default" style={styles.button} loading={isSaving} onPress={attach}>
          {t("workspace.browser.annotate.submit")}
        </Button>
      </View>
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  form: { gap: spacing[3] },
  element: { ...text.caption, color: colors.foregroundMuted },
  field: { minHeight: 72, alignItems: "flex-start", paddingVertical: spacing[2] },
  buttons: { flexDirection: "row", gap: spacing[2] },
  button: { flex: 1 },
}));

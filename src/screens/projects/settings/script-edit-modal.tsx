/*
 * A dialog for one script's name, command and whether it runs as a service. It holds no copy of
 * the script to be saved: each change goes up at once as a whole new script and comes back through
 * the props. Save and cancel therefore carry no data and just tell the owner how the dialog was
 * left. The dialog's own state is which fields may show their error.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { Button } from "@/ui/controls/button";
import { Field } from "@/ui/controls/field";
import { FormTextInput } from "@/ui/controls/form-text-input";
import { Switch } from "@/ui/controls/switch";
import { settingsStyles } from "@/ui/settings-rows/settings-styles";
import { AdaptiveModalSheet } from "@/ui/sheets/adaptive-modal-sheet";
import { useValueWhile } from "@/ui/use-value-while";
import { SERVICE_SCRIPT_TYPE, validateScript, type ProjectScriptDraft } from "./script-draft";

interface Props {
  /** Undefined once it has gone, while the dialog fades. */
  script: ProjectScriptDraft | undefined;
  visible: boolean;
  /**
   * Gets the full script with one field changed, on each keystroke. Its `id` stays the same, and
   * the owner finds the script by it.
   */
  onChange: (script: ProjectScriptDraft) => void;
  /**
   * Also called when the sheet is closed in another way than by its buttons. Nothing typed is
   * taken back here; what becomes of the script is the owner's decision.
   */
  onCancel: () => void;
  onSave: () => void;
}

/** Edits one script of the form. Each opening needs a key of its own. */
export function ScriptEditModal({ script: current, visible, onChange, onCancel, onSave }: Props) {
  const { t } = useTranslation();
  // The condition turns false on closing and also when the script has left the list, so the fading
  // dialog need not follow a missing script.
  const script = useValueWhile(visible && current !== undefined, current);
  // The fields that were left, or that should have been saved. Before that they show no error.
  const [checked, setChecked] = useState({ name: false, command: false });
  // Has to come after the hooks above, whose number and order must not change between renders.
  if (!script) return null;
  const { name, commandText, type } = script;
  // Worked out on each render, also while no error is shown, so that `save` can go by it at once.
  const { hasErrors, nameError, commandError } = validateScript(script);

  // With errors the dialog stays open and both fields are marked. For the name "dev" and an empty
  // command, only the command then shows a message, as the name has no error to show.
  function save(): void {
    if (hasErrors) setChecked({ name: true, command: true });
    else onSave();
  }
  // Spreading `false` adds nothing, so an unchecked field gets no `error` at all. The switch is on
  // for the type "service" alone: any other type shows as off, and switching on and off again
  // leaves it empty.
  return (
    <AdaptiveModalSheet
      visible={visible}
      onClose={onCancel}
      desktopMaxWidth={560}
      header={{
        title: name ? t("settings.project.scripts.editScript", { name }) : t("settings.project.scripts.newScript"),
      }}
      footerContainerStyle={styles.footer}
      footer={
        <>
          <Button variant="ghost" onPress={onCancel}>
            {t("settings.project.actions.cancel")}
          </Button>
          <Button variant="default" onPress={save}>
            {t("settings.project.actions.save")}
          </Button>
        </>
      }
    >
      <Field label={t("settings.project.scripts.name")} {...(checked.name && { error: nameError })}>
        <FormTextInput
          accessibilityLabel={t("settings.project.scripts.nameAccessibility")}
          placeholder="dev"
          initialValue={name}
          autoCapitalize="none"
          autoCorrect={false}
          onChangeText={(text) => onChange({ ...script, name: text })}
          onBlur={() => setChecked((fields) => ({ ...fields, name: true }))}
        />
      </Field>
      <Field label={t("settings.project.scripts.command")} {...(checked.command && { error: commandError })}>
        <FormTextInput
          multiline
          accessibilityLabel={t("settings.project.scripts.commandAccessibility")}
          placeholder="npm run dev"
          initialValue={commandText}
          autoCapitalize="none"
          autoCorrect={false}
          onChangeText={(text) => onChange({ ...script, commandText: text })}
          onBlur={() => setChecked((fields) => ({ ...fields, command: true }))}
          style={styles.command}
        />
      </Field>
      <View style={styles.service}>
        <View style={styles.texts}>
          <Text style={settingsStyles.rowTitle}>{t("settings.project.scripts.runAsService")}</Text>
          <Text style={settingsStyles.rowHint}>{t("settings.project.scripts.serviceHint")}</Text>
        </View>
        <Switch
          value={type === SERVICE_SCRIPT_TYPE}
          onValueChange={(isService) => onChange({ ...script, type: isService ? SERVICE_SCRIPT_TYPE : "" })}
          accessibilityLabel={t("settings.project.scripts.runAsService")}
        />
      </View>
    </AdaptiveModalSheet>
  );
}

/**
 * `textAlignVertical` is for Android, where a multiline input would otherwise centre its text in
 * the height.
 */
const styles = StyleSheet.create(({ spacing }) => ({
  command: { minHeight: 100, alignItems: "flex-start", textAlignVertical: "top" },
  service: { flexDirection: "row", alignItems: "center", gap: spacing[3] },
  texts: { flex: 1 },
  footer: { justifyContent: "flex-end" },
}));

/*
 * Shows the sheet in which a project's name and icon are changed, and saves them. What was typed
 * and chosen is one state value, changed by the functions of the form module. Preview, buttons and
 * submission are derived from it anew at each render. A save hands the derived submission to the
 * host step by step: success closes the sheet, while a failure leaves it open with everything
 * typed and the message at the field concerned.
 */
import { fromByteArray } from "base64-js";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { toErrorMessage } from "@/base/error-message";
import { pickFiles } from "@/device/pick-files";
import { useHostFeature } from "@/session/host-features";
import { requireClient } from "@/session/require-client";
import { ProjectIconView } from "@/sidebar/project-icons/project-icon-view";
import { Button } from "@/ui/controls/button";
import { Field } from "@/ui/controls/field";
import { FormTextInput } from "@/ui/controls/form-text-input";
import { useToast } from "@/ui/overlays/toast";
import { AdaptiveModalSheet } from "@/ui/sheets/adaptive-modal-sheet";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { IconTooLargeError, MAX_ICON_BYTES } from "./import-project-icon";
import {
  deriveProjectEdit,
  setImageUrl,
  setName,
  setPickedImage,
  startProjectEdit,
  takeAutomaticIcon,
  type ProjectEditFormError,
  type ProjectEditSnapshot,
} from "./project-edit-form";
import { ProjectEditStepError, submitProjectEdit } from "./submit-project-edit";

interface Props {
  visible: boolean;
  onClose: () => void;
  serverId: string;
  projectId: string;
  projectViewKey: string;
  /** As the project was when the sheet was opened. */
  snapshot: ProjectEditSnapshot;
}

/** Changes a project's name and icon. Each opening needs a key of its own. */
export function ProjectEditSheet({ visible, onClose, serverId, projectId, projectViewKey, ...props }: Props) {
  const { t } = useTranslation();
  const toast = useToast();
  const size = useIsCompactFormFactor() ? "md" : "sm";
  // Without this feature the icon field isn't rendered, so the icon stays "unchanged" and a save
  // can only rename.
  const hasIcons = useHostFeature(serverId, "projectCustomIcon");
  // The first snapshot is kept for as long as the sheet is mounted. If the project changes
  // meanwhile, the inputs are still compared with what the person saw on opening.
  const [snapshot] = useState(props.snapshot);
  const [inputs, setInputs] = useState(() => startProjectEdit(snapshot));
  // The address field is given no value from the inputs, so emptying the address there would not
  // by itself empty the field. A new key tells it to start over.
  const [urlResetKey, setUrlResetKey] = useState(0);
  const [isSaving, setSaving] = useState(false);
  const { error } = inputs;
  const edit = deriveProjectEdit(inputs, snapshot);
  // Works on the current inputs rather than those of the render, since it is called after waiting
  // and must not undo what was typed in between.
  const setError = (problem: ProjectEditFormError) => setInputs((current) => ({ ...current, error: problem }));

  async function chooseImage(): Promise<void> {
    try {
      // Closing the picker without a choice leaves no file. That is no error, and an earlier
      // choice stays as it was.
      const [file] = (await pickFiles()) ?? [];
      if (!file) return;
      // The size is checked before the file is read: somebody may have picked a film.
      if ((file.size ?? 0) > MAX_ICON_BYTES) throw new IconTooLargeError();
      const { fileName, mimeType } = file;
      const data = fromByteArray(await file.readBytes());
      // The picture goes in only once it is read completely, so a file that can't be read leaves
      // the earlier choice in place and only adds a message.
      setInputs((current) => setPickedImage(current, { fileName, mimeType, data }));
    } catch (problem) {
      setError({ scope: "icon", message: toErrorMessage(problem) });
    }
  }

  async function save(): Promise<void> {
    // The Save button is disabled by itself, but the text fields call this as well when they are
    // submitted from the keyboard, so both conditions have to be checked here.
    if (isSaving || !edit.canSubmit) return;
    setSaving(true);
    try {
      // Finding the client is inside the try as well: if that throws, the person gets a message
      // and the sheet can be closed again.
      await submitProjectEdit({ client: requireClient(serverId), projectId, submission: edit.submission });
      toast.show(t("settings.project.edit.savedToast"), { variant: "success" });
      onClose();
    } catch (problem) {
      // Only the steps of the submission know their field. Whatever fails outside them, such as
      // finding the client, is shown at the name, which is the field that is there on every host.
      const scope = problem instanceof ProjectEditStepError ? problem.scope : "name";
      setError({ scope, message: toErrorMessage(problem) });
    }
    // Reached after success and failure alike, since the catch doesn't rethrow. While this is true
    // the sheet can't be closed and its fields can't be edited.
    setSaving(false);
  }

  return (
    <AdaptiveModalSheet
      visible={visible}
      onClose={onClose}
      isClosable={!isSaving}
      desktopMaxWidth={440}
      header={{ title: t("settings.project.edit.title") }}
      footerContainerStyle={styles.footer}
      footer={
        <>
          <Button style={styles.button} disabled={isSaving} onPress={onClose}>
            {t("common.actions.cancel")}
          </Button>
          <Button
            variant="default"
            style={styles.button}
            disabled={!edit.canSubmit}
            loading={isSaving}
            onPress={() => void save()}
          >
            {t("settings.project.edit.save")}
          </Button>
        </>
      }
    >
      <Field label={t("settings.project.edit.name")} error={error?.scope === "name" ? error.message : undefined}>
        <FormTextInput
          size={size}
          accessibilityLabel={t("settings.project.edit.nameLabel")}
          placeholder={snapshot.projectName}
          initialValue={inputs.name}
          autoCapitalize="none"
          autoCorrect={false}
          editable={!isSaving}
          onChangeText={(name) => setInputs((current) => setName(current, name))}
          onSubmitEditing={() => void save()}
        />
      </Field>
      {hasIcons && (
        <Field
          label={t("settings.project.edit.icon")}
          hint={edit.pickedFileName}
          error={error?.scope === "icon" ? error.message : undefined}
        >
          <View style={styles.icon}>
            <ProjectIconView
              iconDataUri={edit.previewDataUri}
              projectName={snapshot.projectName}
              projectViewKey={projectViewKey}
              size={40}
            />
            <Button variant="outline" size={size} disabled={isSaving} onPress={() => void chooseImage()}>
              {t("settings.project.edit.chooseImage")}
            </Button>
            {edit.canUseAutomatic && (
              <Button
                variant="ghost"
                size={size}
                disabled={isSaving}
                onPress={() => {
                  setInputs((current) => takeAutomaticIcon(current, snapshot));
                  // Counted up rather than set, so that taking the automatic icon a second time
                  // resets the field again.
                  setUrlResetKey((key) => key + 1);
                }}
              >
                {t("settings.project.edit.useAutomatic")}
              </Button>
            )}
          </View>
          <FormTextInput
            size={size}
            resetKey={urlResetKey}
            accessibilityLabel={t("settings.project.edit.imageUrl")}
            placeholder={t("settings.project.edit.imageUrl")}
            keyboardType="url"
            autoCapitalize="none"
            autoCorrect={false}
            editable={!isSaving}
            onChangeText={(url) => setInputs((current) => setImageUrl(current, url))}
            onSubmitEditing={() => void save()}
          />
        </Field>
      )}
    </AdaptiveModalSheet>
  );
}

const styles = StyleSheet.create(({ spacing }) => ({
  icon: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", gap: spacing[3] },
  footer: { justifyContent: "flex-end" },
  button: { minWidth: 112 },
}));

import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { toErrorMessage } from "@/base/error-message";
import type { TerminalProfile } from "@/protocol/terminal-records";
import { Button } from "@/ui/controls/button";
import { Field } from "@/ui/controls/field";
import { FormTextInput } from "@/ui/controls/form-text-input";
import { AdaptiveModalSheet } from "@/ui/sheets/adaptive-modal-sheet";
import type { EditingTextInputHandle } from "@/ui/text-input/editing-text-input-props";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import type { TerminalProfileDraft } from "./terminal-profile-changes";

interface Props {
  /** Null for a new one. */
  profile: TerminalProfile | null;
  visible: boolean;
  onClose: () => void;
  /** Keeps the form open, with all that was typed, when it fails. */
  onSave: (draft: TerminalProfileDraft) => Promise<void>;
}

/** Makes and changes terminal profiles. Each opening needs a key of its own. */
export function TerminalProfileEditModal({ profile, visible, onClose, onSave }: Props) {
  const { t } = useTranslation();
  const isCompact = useIsCompactFormFactor();
  const name = useRef<EditingTextInputHandle>(null);
  const command = useRef<EditingTextInputHandle>(null);
  const args = useRef<EditingTextInputHandle>(null);
  const [missing, setMissing] = useState({ name: false, command: false });
  const [isSaving, setSaving] = useState(false);
  const [problem, setProblem] = useState("");
  const storedArgs = profile?.args?.join(" ") ?? "";

  const close = () => {
    if (!isSaving) onClose();
  };
  async function save() {
    if (isSaving) return;
    setProblem("");
    const typed = { name: name.current?.getText().trim() ?? "", command: command.current?.getText().trim() ?? "" };
    setMissing({ name: !typed.name, command: !typed.command });
    if (!typed.name || !typed.command) return;
    const typedArgs = args.current?.getText() ?? storedArgs;
    setSaving(true);
    try {
      await onSave({ ...typed, args: typedArgs === storedArgs ? null : typedArgs });
      onClose();
    } catch (error) {
      setProblem(toErrorMessage(error));
    }
    setSaving(false);
  }

  const input = {
    size: isCompact ? "md" : "sm",
    autoCapitalize: "none",
    autoCorrect: false,
    editable: !isSaving,
    submitBehavior: "submit",
  } as const;
  return (
    <AdaptiveModalSheet
      header={{ title: t(`settings.host.terminalProfiles.${profile ? "editProfileTitle" : "addProfileTitle"}`) }}
      visible={visible}
      onClose={close}
      isClosable={!isSaving}
      desktopMaxWidth={480}
      footer={
        <View style={styles.footer}>
          {problem !== "" && (
            <Text role="alert" style={styles.problem}>
              {problem}
            </Text>
          )}
          <View style={styles.buttons}>
            <Button style={styles.button} disabled={isSaving} onPress={close}>
              {t("common.actions.cancel")}
            </Button>
            <Button variant="default" style={styles.button} disabled={isSaving} onPress={() => void save()}>
              {t(`settings.host.terminalProfiles.${isSaving ? "saving" : "save"}`)}
            </Button>
          </View>
        </View>
      }
    >
      <Field
        label={t("settings.host.terminalProfiles.nameLabel")}
        {...(missing.name && { error: t("settings.host.terminalProfiles.nameRequired") })}
      >
        <FormTextInput
          {...input}
          ref={name}
          initialValue={profile?.name}
          placeholder={t("settings.host.terminalProfiles.namePlaceholder")}
          // On a phone the keyboard would cover the form.
          autoFocus={!isCompact}
          onChangeText={() => setMissing((fields) => (fields.name ? { ...fields, name: false } : fields))}
          onSubmitEditing={() => command.current?.focus()}
        />
      </Field>
      <Field
        label={t("settings.host.terminalProfiles.commandLabel")}
        {...(missing.command && { error: t("settings.host.terminalProfiles.commandRequired") })}
      >
        <FormTextInput
          {...input}
          ref={command}
          initialValue={profile?.command}
          placeholder={t("settings.host.terminalProfiles.commandPlaceholder")}
          onChangeText={() => setMissing((fields) => (fields.command ? { ...fields, command: false } : fields))}
          onSubmitEditing={() => args.current?.focus()}
        />
      </Field>
      <Field label={t("settings.host.terminalProfiles.argsLabel")} hint={t("settings.host.terminalProfiles.argsHint")}>
        <FormTextInput
          {...input}
          ref={args}
          initialValue={storedArgs}
          placeholder={t("settings.host.terminalProfiles.argsPlaceholder")}
          onSubmitEditing={() => void save()}
        />
      </Field>
    </AdaptiveModalSheet>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  footer: { flex: 1, gap: spacing[3] },
  problem: { color: colors.statusDanger, ...text.body },
  buttons: { flexDirection: "row", gap: spacing[3] },
  button: { flex: 1 },
}));

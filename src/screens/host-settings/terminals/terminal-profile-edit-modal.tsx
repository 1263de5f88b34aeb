/*
 * A form for the name, command and arguments of a terminal profile. The inputs hold their own
 * text, which save reads through refs; the state here covers only the marks for missing fields and
 * the running attempt. Save checks the fields, passes a draft to onSave and closes the form only
 * after that has succeeded. Until then the inputs, the buttons and the ways to close are locked.
 */
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import type { TerminalProfile } from "@/protocol/terminal-records";
import { Field } from "@/ui/controls/field";
import { FormTextInput } from "@/ui/controls/form-text-input";
import { AdaptiveModalSheet } from "@/ui/sheets/adaptive-modal-sheet";
import { SheetButtons } from "@/ui/sheets/sheet-buttons";
import type { EditingTextInputHandle } from "@/ui/text-input/editing-text-input-props";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { useSingleAttempt } from "@/ui/use-single-attempt";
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
  // Typing does not render the form again, except when it takes away the mark of a missing field.
  const name = useRef<EditingTextInputHandle>(null);
  const command = useRef<EditingTextInputHandle>(null);
  const args = useRef<EditingTextInputHandle>(null);
  // Set for both fields at each save, then cleared one by one as the person types in them.
  const [missing, setMissing] = useState({ name: false, command: false });
  const { isBusy: isSaving, error, setError, run } = useSingleAttempt();
  // Serves as the first text of the input and as the measure of whether it was changed. It can't
  // be split back reliably: ["two words", "x"] becomes "two words x", which would give three
  // arguments.
  const storedArgs = profile?.args?.join(" ") ?? "";

  // The Enter key in the last input comes here without passing the disabled button, so a running
  // save has to be checked for here as well.
  function save() {
    if (isSaving) return;
    setError("");
    // Blanks alone count as missing. Both marks are set before the return, so that two empty
    // fields are shown together and not one after the other.
    const typed = { name: name.current?.getText().trim() ?? "", command: command.current?.getText().trim() ?? "" };
    setMissing({ name: !typed.name, command: !typed.command });
    if (!typed.name || !typed.command) return;
    // The stored text steps in only if the input has no handle. A field that was emptied gives "",
    // which differs from stored arguments and so removes them. The text is not trimmed, since it
    // must equal the stored text exactly to count as unchanged.
    const typedArgs = args.current?.getText() ?? storedArgs;
    void run(async () => {
      // Null keeps the stored arguments as they are, including those with blanks inside. If onSave
      // rejects, the line after it is skipped and the form stays open.
      await onSave({ ...typed, args: typedArgs === storedArgs ? null : typedArgs });
      onClose();
    });
  }

  // Shared by all three inputs. With "submit" the Enter key does not take the focus away, so each
  // input decides what follows: name leads to command, command to arguments, and arguments to
  // save.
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
      onClose={onClose}
      isClosable={!isSaving}
      desktopMaxWidth={480}
      footer={
        <SheetButtons
          error={error}
          cancel={{ disabled: isSaving, onPress: onClose }}
          disabled={isSaving}
          onPress={save}
        >
          {t(`settings.host.terminalProfiles.${isSaving ? "saving" : "save"}`)}
        </SheetButtons>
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
          onSubmitEditing={save}
        />
      </Field>
    </AdaptiveModalSheet>
  );
}

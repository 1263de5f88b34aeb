/*
 * Lets a person edit a draft of the skill choice and save it to the host. The switch and the rows
 * change the draft alone, and `save` sends it through `onSave`. When the answer asks for a
 * confirmation, `trySave` shows the skills that would be removed and sends the same draft again
 * with their names. The sheet closes itself after a save that went through; a failure or a refusal
 * leaves it open with the draft intact.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { confirmDialog } from "@/device/confirm-dialog";
import type { AgentSkillSelection, AgentSkillsSaveResult } from "@/protocol/agent-skills";
import { ariaState } from "@/ui/controls/aria-state";
import { pressWithSpace } from "@/ui/controls/press-with-space";
import { Check } from "@/ui/icons";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsNotice } from "@/ui/settings-rows/settings-notice";
import { SettingsSection } from "@/ui/settings-rows/settings-section";
import { settingsStyles } from "@/ui/settings-rows/settings-styles";
import { SettingsSwitch } from "@/ui/settings-rows/settings-switch";
import { AdaptiveModalSheet } from "@/ui/sheets/adaptive-modal-sheet";
import { SheetButtons } from "@/ui/sheets/sheet-buttons";
import { useOpening } from "@/ui/sheets/use-opening";
import { ThemedIcon, type IconColor } from "@/ui/themed-icon";
import { isSkillSelected, toggleSkill } from "./skill-selection";

interface Props {
  visible: boolean;
  /**
   * Gives the rows and their order. The names serve as React keys, so they have to be unique. A
   * chosen name that is missing here has no row, yet stays in the draft while other rows are
   * toggled.
   */
  available: readonly string[];
  /** What the host has. It counts when the sheet opens. */
  selection: AgentSkillSelection;
  isSaving: boolean;
  /** Saves nothing yet when skills would be removed that were not confirmed. */
  onSave: (selection: AgentSkillSelection, confirmedRemovals?: string[]) => Promise<AgentSkillsSaveResult>;
  onClose: () => void;
}

export function SkillSelectionSheet({ visible, available, selection, isSaving, onSave, onClose }: Props) {
  const { t } = useTranslation();
  // `useState` reads `selection` at the first render only, so a status that arrives during editing
  // doesn't overwrite the draft.
  const [draft, setDraft] = useState(selection);
  const [hasFailed, setFailed] = useState(false);
  // Starts from what the host has, so that neither an abandoned draft nor an old error message
  // comes back with the sheet.
  useOpening(visible, () => {
    setDraft(selection);
    setFailed(false);
  });

  // Ends in one of three ways: closed after a save, open after a "no" in the dialog, or open with
  // the failure shown. A rejected request is passed on to `save`.
  async function trySave(): Promise<void> {
    // Sent without confirmed removals. If the host has "a" and "b" and the draft keeps "a", the
    // answer may name "b" in `removals` instead of saving.
    const { confirmationRequired } = await onSave(draft);
    if (!confirmationRequired) return onClose();
    const { removals } = confirmationRequired;
    const isSure = await confirmDialog({
      title: t("settings.host.skills.removeTitle"),
      message: t("settings.host.skills.removeMessage", { skills: removals.join(", ") }),
      confirmLabel: t("settings.host.skills.actions.remove"),
      cancelLabel: t("common.actions.cancel"),
      destructive: true,
    });
    if (!isSure) return undefined;
    // Sends exactly the names that the dialog listed, so the person's consent covers no other
    // skill.
    const again = await onSave(draft, removals);
    // A second demand for confirmation counts as a failure. This keeps the dialog from coming up
    // again and again.
    return again.confirmationRequired ? setFailed(true) : onClose();
  }
  // Clears the old message before the new attempt. The `catch` is needed because nothing awaits
  // this function: it turns a rejection into the message below the list.
  function save() {
    setFailed(false);
    trySave().catch(() => setFailed(true));
  }

  // Drives the switch and also disables the rows, since `toggleSkill` changes nothing in mode
  // "all". Turning the switch off copies `available` into a custom choice: with ["a", "b"] both
  // rows stay checked and can then be cleared one by one.
  const hasAll = draft.mode === "all";
  return (
    <AdaptiveModalSheet
      header={{ title: t("settings.host.skills.choose") }}
      visible={visible}
      onClose={onClose}
      isClosable={!isSaving}
      footer={
        <SheetButtons cancel={{ disabled: isSaving, onPress: onClose }} loading={isSaving} onPress={save}>
          {t(`settings.host.skills.actions.${isSaving ? "saving" : "save"}`)}
        </SheetButtons>
      }
    >
      <SettingsCard>
        <SettingsSwitch
          label={t("settings.host.skills.chooseAll")}
          hint={t("settings.host.skills.chooseAllHint")}
          value={hasAll}
          disabled={isSaving}
          // The switch alone takes no skill away.
          onValueChange={(all) => setDraft(all ? { mode: "all" } : { mode: "custom", skills: [...available] })}
        />
      </SettingsCard>
      <SettingsSection flush title={t("settings.host.skills.chooseList")}>
        {available.length === 0 ? (
          <SettingsNotice>{t("settings.host.skills.chooseEmpty")}</SettingsNotice>
        ) : (
          <SettingsCard>
            {available.map((name) => (
              <SkillCheckboxRow
                key={name}
                name={name}
                checked={isSkillSelected(draft, name)}
                disabled={hasAll || isSaving}
                onToggle={() => setDraft((current) => toggleSkill(current, name))}
              />
            ))}
          </SettingsCard>
        )}
      </SettingsSection>
      {hasFailed && (
        <Text role="alert" style={settingsStyles.rowError}>
          {t("settings.host.skills.saveFailed")}
        </Text>
      )}
    </AdaptiveModalSheet>
  );
}

interface RowProps {
  name: string;
  checked: boolean;
  /**
   * True during a save and also while all skills are chosen, when the row is checked but can't be
   * changed.
   */
  disabled: boolean;
  onToggle: () => void;
}

/**
 * Picks the colour from the theme that stands out on the accent fill of a checked box.
 */
const onAccent: IconColor = ({ accentForeground }) => accentForeground;

/**
 * Keeps no state of its own: `checked` comes from the draft, and both a press and the space bar go
 * through `onToggle`. The key handler is dropped separately while disabled, so that the keyboard
 * obeys the same rule as the pointer.
 */
function SkillCheckboxRow({ name, checked, disabled, onToggle }: RowProps) {
  return (
    <Pressable
      {...ariaState({ checked, disabled })}
      accessibilityRole="checkbox"
      accessibilityLabel={name}
      disabled={disabled}
      onPress={onToggle}
      onKeyDown={disabled ? undefined : pressWithSpace(onToggle)}
      style={[settingsStyles.row, styles.row, disabled && styles.disabled]}
    >
      <View style={[styles.box, checked && styles.checked]}>
        {checked && <ThemedIcon icon={Check} size={14} color={onAccent} />}
      </View>
      <Text style={settingsStyles.rowTitle}>{name}</Text>
    </Pressable>
  );
}

/**
 * The negative `outlineOffset` draws the web focus outline inside the row's edge.
 */
const styles = StyleSheet.create(({ borderRadius, borderWidth, colors, opacity, spacing }) => ({
  row: { justifyContent: "flex-start", gap: spacing[3], _web: { outlineOffset: -2 } },
  disabled: { opacity: opacity[50] },
  box: {
    width: 22,
    height: 22,
    alignItems: "center",
    justifyContent: "center",
    borderWidth: borderWidth[1],
    borderColor: colors.foregroundExtraMuted,
    borderRadius: borderRadius.md,
  },
  checked: { backgroundColor: colors.accent, borderColor: colors.accent },
}));

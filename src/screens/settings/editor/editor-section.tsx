/*
 * Shows one switch for Vim keybindings, which reads its value from the settings and writes each
 * change straight back. There is no local copy, so the switch moves once the stored setting does,
 * and other readers of that setting see the same value.
 */
import { useTranslation } from "react-i18next";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsSection } from "@/ui/settings-rows/settings-section";
import { SettingsSwitch } from "@/ui/settings-rows/settings-switch";
import { updateSettings } from "@/ui/settings/use-app-settings";
import { useSettings } from "@/ui/settings/use-settings";

/** Of the editor in a workspace's file tabs. */
export function EditorSection() {
  const { t } = useTranslation();
  return (
    <SettingsSection title={t("settings.editor.title")}>
      <SettingsCard>
        <SettingsSwitch
          label={t("settings.editor.vimKeybindings")}
          hint={t("settings.editor.vimHint")}
          value={useSettings((settings) => settings.vimKeybindings)}
          onValueChange={(vimKeybindings) => void updateSettings({ vimKeybindings })}
        />
      </SettingsCard>
    </SettingsSection>
  );
}

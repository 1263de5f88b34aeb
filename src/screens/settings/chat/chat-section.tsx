/*
 * Shows the switches and the select that decide how much detail a conversation displays. Each
 * control reads one field with useSettings and writes the same field back with updateSettings, so
 * no state is held here and a change comes back through the settings.
 */
import { useTranslation } from "react-i18next";
import { isNative } from "@/device/platform";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsSection } from "@/ui/settings-rows/settings-section";
import { SettingsSelect } from "@/ui/settings-rows/settings-select";
import { SettingsSwitch } from "@/ui/settings-rows/settings-switch";
import { updateSettings } from "@/ui/settings/use-app-settings";
import { useSettings } from "@/ui/settings/use-settings";

/**
 * The order here is the order of the options. The literal types let each value serve both as the
 * stored setting and as the last part of its translation key, so a new level needs a label too.
 */
const levels = ["detailed", "overview"] as const;

/** How much of what an agent does its conversation shows. */
export function ChatSection() {
  const { t } = useTranslation();
  return (
    <SettingsSection title={t("settings.appearance.detailLevel.title")}>
      <SettingsCard>
        <SettingsSwitch
          label={t("settings.general.autoExpandReasoning.label")}
          hint={t("settings.general.autoExpandReasoning.description")}
          value={useSettings((settings) => settings.autoExpandReasoning)}
          onValueChange={(autoExpandReasoning) => void updateSettings({ autoExpandReasoning })}
        />
        <SettingsSelect
          label={t("settings.general.toolCallDetail.label")}
          hint={t("settings.general.toolCallDetail.description")}
          value={useSettings((settings) => settings.toolCallDetailLevel)}
          options={levels.map((value) => ({ value, label: t(`settings.general.toolCallDetail.options.${value}`) }))}
          onValueChange={(toolCallDetailLevel) => void updateSettings({ toolCallDetailLevel })}
        />
        {!isNative && <OutlineSwitch />}
      </SettingsCard>
    </SettingsSection>
  );
}

/**
 * Left out on native. Its useSettings call lives in a component of its own so that this condition
 * never decides whether ChatSection calls a hook.
 */
function OutlineSwitch() {
  const { t } = useTranslation();
  return (
    <SettingsSwitch
      label={t("settings.appearance.chatOutline.title")}
      hint={t("settings.appearance.chatOutline.description")}
      value={useSettings((settings) => settings.chatOutlineEnabled)}
      onValueChange={(chatOutlineEnabled) => void updateSettings({ chatOutlineEnabled })}
    />
  );
}

/*
 * Lets the person pick the default way of sending and stores it in the app settings. The hint
 * under the label describes the choice in force, so it changes with the selection.
 */
import { useTranslation } from "react-i18next";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsSection } from "@/ui/settings-rows/settings-section";
import { SettingsSelect } from "@/ui/settings-rows/settings-select";
import { updateSettings } from "@/ui/settings/use-app-settings";
import { useSettings } from "@/ui/settings/use-settings";

/**
 * The values are stored as they stand and also end the translation keys, so a new one needs both
 * an option text and a description. The order is that of the menu.
 */
const behaviors = ["interrupt", "steer", "queue"] as const;

/** What becomes of a message that is sent while the agent is working. */
export function SendingSection() {
  const { t } = useTranslation();
  const sendBehavior = useSettings((settings) => settings.sendBehavior);
  return (
    <SettingsSection title={t("settings.general.sending")}>
      <SettingsCard>
        <SettingsSelect
          label={t("settings.general.defaultSend.label")}
          hint={t(`settings.general.defaultSend.descriptions.${sendBehavior}`)}
          value={sendBehavior}
          options={behaviors.map((value) => ({ value, label: t(`settings.general.defaultSend.options.${value}`) }))}
          onValueChange={(value) => void updateSettings({ sendBehavior: value })}
        />
      </SettingsCard>
    </SettingsSection>
  );
}

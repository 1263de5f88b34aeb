/*
 * Shows only a notice where the web variant lists the shortcuts; no bindings are read and no keys
 * are recorded here.
 */
import { useTranslation } from "react-i18next";
import { SettingsNotice } from "@/ui/settings-rows/settings-notice";
import { SettingsSection } from "@/ui/settings-rows/settings-section";

export function KeyboardShortcutsSection() {
  const { t } = useTranslation();
  return (
    <SettingsSection title={t("settings.sections.shortcuts")}>
      <SettingsNotice>{t("settings.shortcuts.unavailableOnMobile")}</SettingsNotice>
    </SettingsSection>
  );
}

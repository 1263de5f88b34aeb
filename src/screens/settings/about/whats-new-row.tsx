/*
 * Draws a settings row with a title and a hint, which opens the changelog when it is pressed.
 */
import { useTranslation } from "react-i18next";
import { openChangelog } from "@/chrome/changelog/changelog-store";
import { SettingsLinkRow } from "@/ui/settings-rows/settings-link-row";

export function WhatsNewRow() {
  const { t } = useTranslation();
  return (
    <SettingsLinkRow label={t("changelog.title")} hint={t("settings.about.whatsNewHint")} onPress={openChangelog} />
  );
}

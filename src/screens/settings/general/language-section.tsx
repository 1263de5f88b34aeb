/*
 * Offers the languages of the app in one select and stores the choice in the app settings. The
 * stored setting decides which option is marked, while the language i18n is using now decides how
 * the options are worded.
 */
import { useTranslation } from "react-i18next";
import { formatLanguageOptionLabel, LANGUAGE_OPTIONS } from "@/i18n/language-options";
import { DEFAULT_LOCALE, SUPPORTED_LOCALES } from "@/i18n/languages";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsSection } from "@/ui/settings-rows/settings-section";
import { SettingsSelect } from "@/ui/settings-rows/settings-select";
import { updateSettings } from "@/ui/settings/use-app-settings";
import { useSettings } from "@/ui/settings/use-settings";

/** The language of the app's own texts. */
export function LanguageSection() {
  const { t, i18n } = useTranslation();
  const language = useSettings((settings) => settings.language);
  // An exact match is needed: a language that i18n reports but SUPPORTED_LOCALES does not list
  // falls back to DEFAULT_LOCALE. The find also narrows a plain string to one of the supported
  // locales.
  const activeLocale = SUPPORTED_LOCALES.find((locale) => locale === i18n.language) ?? DEFAULT_LOCALE;
  return (
    <SettingsSection title={t("settings.general.title")}>
      <SettingsCard>
        <SettingsSelect
          label={t("settings.general.language.label")}
          hint={t("settings.general.language.description")}
          value={language}
          options={LANGUAGE_OPTIONS.map((option) => ({
            value: option.value,
            label: formatLanguageOptionLabel(option, activeLocale, t(option.labelKey)),
          }))}
          onValueChange={(value) => void updateSettings({ language: value })}
          menuWidth={300}
        />
      </SettingsCard>
    </SettingsSection>
  );
}

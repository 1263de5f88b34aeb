import { queryClient } from "@/base/query-client";
import { tellPageLanguage } from "@/device/page-language";
import { changeLanguage, i18n } from "@/i18n/i18n";
import { resolveSupportedLocale, type AppLanguage } from "@/i18n/languages";
import { getSystemLocales } from "@/i18n/system-locales";
import { appSettingsStore } from "./settings/app-settings";
import { DEFAULT_CLIENT_SETTINGS } from "./settings/client-settings";

export async function showLanguage(language: AppLanguage): Promise<void> {
  await changeLanguage(resolveSupportedLocale(language, getSystemLocales()));
  // A language whose texts could not be fetched is not the one that is shown.
  tellPageLanguage(i18n.language);
}

/** Loads the settings, and the texts in the language they name, so that the first paint has both. */
export async function loadFirstTexts(): Promise<void> {
  // A failure is logged there, and tried again by the screens.
  const settings = await queryClient.fetchQuery(appSettingsStore.query).catch(() => DEFAULT_CLIENT_SETTINGS);
  await showLanguage(settings.language);
}

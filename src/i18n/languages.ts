export const SUPPORTED_LOCALES = ["ar", "en", "es", "fr", "ja", "ko", "pt-BR", "ru", "zh-CN"] as const;
export type SupportedLocale = (typeof SUPPORTED_LOCALES)[number];

export const DEFAULT_LOCALE = "en";

/** The language setting: "system" follows the device. */
export const APP_LANGUAGES = ["system", ...SUPPORTED_LOCALES] as const;
export type AppLanguage = (typeof APP_LANGUAGES)[number];

function matchLocale(tag: string): SupportedLocale | undefined {
  const [base] = tag.split("-");
  if (tag === "pt" || tag === "pt-br") return "pt-BR";
  // Traditional Chinese is another script, so it is no match.
  if (tag === "zh" || tag === "zh-cn" || tag.startsWith("zh-hans")) return "zh-CN";
  return SUPPORTED_LOCALES.find((locale) => locale === base);
}

/** The language to show: the one that was chosen, or the first of the device's languages that the app has. */
export function resolveSupportedLocale(language: AppLanguage, systemTags: readonly string[]): SupportedLocale {
  if (language !== "system") return language;
  for (const tag of systemTags) {
    const locale = matchLocale(tag.toLowerCase());
    if (locale) return locale;
  }
  return DEFAULT_LOCALE;
}

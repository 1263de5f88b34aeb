/*
 * Checks which locale a setting and the device's tags lead to, and how each language is labelled
 * in the list.
 */
import { expect, test } from "vitest";
import { formatLanguageOptionLabel, LANGUAGE_OPTIONS } from "./language-options";
import { resolveSupportedLocale, type AppLanguage, type SupportedLocale } from "./languages";

// Tags are tried in order. pt-PT and zh-TW match nothing, so the search goes on to es-419 or
// zh-Hans-SG. fr_FR has no hyphen to split at, which leaves English.
test.each<[AppLanguage, string[], SupportedLocale]>([
  ["fr", ["ja-JP"], "fr"],
  ["system", ["ja-JP", "fr-FR"], "ja"],
  ["system", ["pt-PT", "de-DE", "es-419"], "es"],
  ["system", ["PT-br"], "pt-BR"],
  ["system", ["zh-TW", "zh-Hant-HK", "zh-Hans-SG"], "zh-CN"],
  ["system", ["fr_FR", "constructor"], "en"],
])("the setting %s on a device with %j shows %s", (setting, tags, locale) => {
  expect(resolveSupportedLocale(setting, tags)).toBe(locale);
});

// "Translated" stands for the caller's label, which only "system" shows.
test.each<[AppLanguage, SupportedLocale, string]>([
  ["system", "es", "Translated"],
  ["en", "en", "English"],
  ["zh-CN", "en", "简体中文 - Simplified Chinese"],
  ["es", "es", "Español - español"],
  ["pt-BR", "pt-BR", "Português brasileiro"],
  ["zh-CN", "ar", "简体中文 - الصينية المبسطة"],
])("%s is listed in %s as %s", (value, activeLocale, label) => {
  const option = LANGUAGE_OPTIONS.find((candidate) => candidate.value === value)!;
  expect(formatLanguageOptionLabel(option, activeLocale, "Translated")).toBe(label);
});

/*
 * Lists the choices of the language setting and builds the label for each. A label joins two
 * tables: one holds each language's own name, the other its name in the language now shown. The
 * second is read by position, so it hangs on the order of SUPPORTED_LOCALES.
 */
import type { TextKey } from "./i18n";
import { SUPPORTED_LOCALES, type AppLanguage, type SupportedLocale } from "./languages";

export interface LanguageOption {
  value: AppLanguage;
  labelKey: TextKey;
}

/**
 * The keys for pt-BR and zh-CN end in ptBR and zhCN, so a key cannot be made by appending the
 * value.
 */
export const LANGUAGE_OPTIONS: readonly LanguageOption[] = [
  { value: "system", labelKey: "settings.general.language.options.system" },
  { value: "ar", labelKey: "settings.general.language.options.ar" },
  { value: "en", labelKey: "settings.general.language.options.en" },
  { value: "es", labelKey: "settings.general.language.options.es" },
  { value: "fr", labelKey: "settings.general.language.options.fr" },
  { value: "ja", labelKey: "settings.general.language.options.ja" },
  { value: "ko", labelKey: "settings.general.language.options.ko" },
  { value: "pt-BR", labelKey: "settings.general.language.options.ptBR" },
  { value: "ru", labelKey: "settings.general.language.options.ru" },
  { value: "zh-CN", labelKey: "settings.general.language.options.zhCN" },
];

const NATIVE_LANGUAGE_NAMES: Record<SupportedLocale, string> = {
  ar: "العربية",
  en: "English",
  es: "Español",
  fr: "Français",
  ja: "日本語",
  ko: "한국어",
  "pt-BR": "Português brasileiro",
  ru: "Русский",
  "zh-CN": "简体中文",
};

/** The languages' names in each of them, in the order of SUPPORTED_LOCALES. */
const LOCALIZED_LANGUAGE_NAMES: Record<SupportedLocale, string> = {
  ar: "العربية, الإنجليزية, الإسبانية, الفرنسية, اليابانية, الكورية, البرتغالية البرازيلية, الروسية, الصينية المبسطة",
  en: "Arabic, English, Spanish, French, Japanese, Korean, Brazilian Portuguese, Russian, Simplified Chinese",
  es: "árabe, inglés, español, francés, japonés, coreano, portugués brasileño, ruso, chino simplificado",
  fr: "arabe, anglais, espagnol, français, japonais, coréen, portugais brésilien, russe, chinois simplifié",
  ja: "アラビア語, 英語, スペイン語, フランス語, 日本語, 韓国語, ブラジルポルトガル語, ロシア語, 簡体字中国語",
  ko: "아랍어, 영어, 스페인어, 프랑스어, 일본어, 한국어, 브라질 포르투갈어, 러시아어, 중국어 간체",
  "pt-BR": "árabe, inglês, espanhol, francês, japonês, coreano, Português brasileiro, russo, chinês simplificado",
  ru: "арабский, английский, испанский, французский, японский, корейский, бразильский португальский, русский, упрощенный китайский",
  "zh-CN": "阿拉伯语, 英语, 西班牙语, 法语, 日语, 韩语, 巴西葡萄牙语, 俄语, 简体中文",
};

/** A language by its own name, with its name in the current language behind it where that differs. */
export function formatLanguageOptionLabel(
  { value }: LanguageOption,
  activeLocale: SupportedLocale,
  label: string,
): string {
  // "system" is in neither table, so the caller's text stands for it. The return also narrows
  // `value` to a SupportedLocale for the lookups below.
  if (value === "system") return label;
  const native = NATIVE_LANGUAGE_NAMES[value];
  // zh-CN has index 8, which in the English list is "Simplified Chinese". A new locale therefore
  // needs its name at the same place in every list, parted by a plain comma and one space even in
  // Arabic or Japanese.
  const localized = LOCALIZED_LANGUAGE_NAMES[activeLocale].split(", ")[SUPPORTED_LOCALES.indexOf(value)]!;
  // The comparison minds case: Spanish in Spanish gives "Español - español", while the capital in
  // the Portuguese list makes both names equal, so that one is shown once.
  return native === localized ? native : `${native} - ${localized}`;
}

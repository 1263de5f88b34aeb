import { useLayoutEffect, type ReactNode } from "react";
import { I18nextProvider } from "react-i18next";
import { i18n } from "@/i18n/i18n";
import { showLanguage } from "./chosen-language";
import { useAppSettings } from "./settings/use-app-settings";

/** Gives those below their texts, in the language of the settings or of the device. */
export function I18nProvider({ children }: { children: ReactNode }) {
  const { language } = useAppSettings().settings;
  // Not while rendering: a language that is there at once makes every mounted screen draw anew. And after every
  // render, so that a catalog that could not be loaded gets another try.
  useLayoutEffect(() => void showLanguage(language));
  return <I18nextProvider i18n={i18n}>{children}</I18nextProvider>;
}

import { getLocales } from "expo-localization";

/** The language tags of the device or the browser, the most preferred first. */
export function getSystemLocales(): string[] {
  return getLocales().map(({ languageTag }) => languageTag);
}

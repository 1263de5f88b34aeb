import { getLocales } from "expo-localization";

/** The language tags of the device, the most preferred first. */
export function getSystemLocales(): readonly string[] {
  return getLocales().map(({ languageTag }) => languageTag);
}

/** The language tags of the browser, the most preferred first. */
export function getSystemLocales(): readonly string[] {
  return navigator.languages;
}

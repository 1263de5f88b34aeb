/** The language tags of the browser, the most preferred first. */
export function getSystemLocales(): readonly string[] {
  const { languages, language } = navigator;
  // Some browsers tell the first one alone.
  return languages.length > 0 ? languages : [language];
}

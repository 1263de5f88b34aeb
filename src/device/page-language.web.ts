/** Tells the browser, and with it screen readers, in which language the page is. */
export function tellPageLanguage(language: string): void {
  document.documentElement.lang = language;
}

/** A phone reads out every text in the language that it finds it in. */
export function tellPageLanguage(_language: string): void {}

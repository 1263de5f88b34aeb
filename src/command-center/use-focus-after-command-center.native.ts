/** On a phone the keyboard goes away with the sheet. */
export function useFocusAfterCommandCenter(_isOpen: boolean): void {}

/** On a phone the system sees to the focus. */
export function passFocusOn(): void {}

/** On a phone a sheet takes the presses until it is gone. */
export function swallowSecondClick(): void {}

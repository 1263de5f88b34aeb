/** On a phone a long press is no tap. */
export function endTouchWithoutTap(): void {}

/** Phones have no wheel. */
export function useDetailWheelPropagationBlocker(): void {}

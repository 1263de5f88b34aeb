/** Nothing hovers over a phone. */
export function useHoverSafeZone(_options: object): void {}

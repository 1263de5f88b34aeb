/** A phone has no page to mark. */
export function useFaviconStatus(): void {}

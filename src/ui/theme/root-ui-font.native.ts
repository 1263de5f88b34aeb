/** Phones keep the system's font. */
export function applyRootUiFont(_stack: string): void {}

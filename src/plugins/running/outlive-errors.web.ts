/** A page goes on by itself. */
export function outliveErrors(): void {}

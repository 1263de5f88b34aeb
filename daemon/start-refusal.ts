/** What a start was told to do can't be done. */
export class StartRefusal extends Error {}

/** Whether any other version of the daemon would fail in the same way: by its port, its settings, or another daemon. */
export function isRefusal(error: NodeJS.ErrnoException): boolean {
  return error instanceof StartRefusal || error.syscall === "listen" || error.cause instanceof SyntaxError;
}

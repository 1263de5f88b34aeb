/** What a start was told to do can't be done. */
export class StartRefusal extends Error {}

/** What fails first where the address or the port can't be had. */
const listening = ["getaddrinfo", "listen"];

/** Whether any other version of the daemon would fail in the same way: by its port, its settings, or another daemon. */
export function isRefusal(error: NodeJS.ErrnoException): boolean {
  return error instanceof StartRefusal || listening.includes(error.syscall ?? "") || error.cause instanceof SyntaxError;
}

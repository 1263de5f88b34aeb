/** The system says these by a code and a path. */
const systemErrors: Record<string, string> = {
  ENOSPC: "The host's disk is full. Make room there, and try again.",
  EDQUOT: "The host's disk has no more room for you. Make some there, and try again.",
  EROFS: "The host's disk can only be read.",
};
/** Linux has one code for a full disk and for this. */
const noMoreWatches =
  "The host's system watches as many folders as it may. To raise the limit: sudo sysctl fs.inotify.max_user_watches=1048576";

interface Issue {
  path?: PropertyKey[];
  message: string;
}

/** What a validator found. Its own message is the same as JSON. */
function describeIssues(error: Error): string | null {
  if (!("issues" in error) || !Array.isArray(error.issues)) return null;
  return (error.issues as Issue[])
    .map(({ path = [], message }) => [path.join("."), message].filter(Boolean).join(": "))
    .join("\n");
}

function describe(error: Error): unknown {
  if ("forPeople" in error && typeof error.forPeople === "string") return error.forPeople;
  const { code, syscall, path } = error as { code?: unknown; syscall?: unknown; path?: unknown };
  if (code === "ENOSPC" && syscall === "watch") return noMoreWatches;
  // Node says no more of a folder that it is to make with all above it.
  if (code === "ENOENT" && syscall === "mkdir")
    return `The folder ${String(path)} can't be made. Is its disk there, and can it be written to?`;
  return systemErrors[String(code)] || describeIssues(error) || error.message;
}

const unspeakable = "A value that cannot be shown was thrown.";

/**
 * What to show of anything that was caught: always a text, whatever plugins throw. An error whose message is for logs
 * brings other words for people.
 */
export function toErrorMessage(value: unknown): string {
  try {
    const said = value instanceof Error ? describe(value) : value;
    return typeof said === "string" ? said : (JSON.stringify(said) ?? String(said));
  } catch {
    return unspeakable;
  }
}

/** For logs: with the place where it was thrown, when that is known. */
export function formatCaughtValue(value: unknown): string {
  try {
    if (!(value instanceof Error)) return toErrorMessage(value);
    const { name, message, stack = "" } = value;
    // Firefox and Safari leave the message out of it.
    return stack && stack.includes(message) ? stack : `${name}: ${message}\n${stack}`.trimEnd();
  } catch {
    return unspeakable;
  }
}

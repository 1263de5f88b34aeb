/** The system says these by a code and a path. */
const systemErrors: Record<string, string> = {
  ENOSPC: "The host's disk is full. Make room there, and try again.",
  EDQUOT: "The host's disk has no more room for you. Make some there, and try again.",
  EROFS: "The host's disk can only be read.",
};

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

/** What to show of anything that was caught. An error whose message is for logs brings other words for people. */
export function toErrorMessage(value: unknown): string {
  if (value instanceof Error) {
    if ("forPeople" in value && typeof value.forPeople === "string") return value.forPeople;
    return ("code" in value && systemErrors[String(value.code)]) || describeIssues(value) || value.message;
  }
  return typeof value === "string" ? value : (JSON.stringify(value) ?? String(value));
}

/** For logs: with the place where it was thrown, when that is known. */
export function formatCaughtValue(value: unknown): string {
  try {
    if (!(value instanceof Error)) return toErrorMessage(value);
    const { name, message, stack = "" } = value;
    // Firefox and Safari leave the message out of it.
    return stack && stack.includes(message) ? stack : `${name}: ${message}\n${stack}`.trimEnd();
  } catch {
    return "A value that cannot be shown was thrown.";
  }
}

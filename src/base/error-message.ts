/** What to show of anything that was caught. An error whose message is for logs brings other words for people. */
export function toErrorMessage(value: unknown): string {
  if (value instanceof Error)
    return "forPeople" in value && typeof value.forPeople === "string" ? value.forPeople : value.message;
  return typeof value === "string" ? value : (JSON.stringify(value) ?? String(value));
}

/** For logs and for whoever mends it: with the place where it was thrown, when that is known. */
export function formatCaughtValue(value: unknown): string {
  try {
    if (value instanceof Error) return value.stack ?? `${value.name}: ${value.message}`;
    return toErrorMessage(value);
  } catch {
    return "A value that cannot be shown was thrown.";
  }
}

import { i18n, type TextKey } from "@/i18n/i18n";

/** By the names that browsers have given these errors. */
const texts = new Map<string, TextKey>([
  ["NotAllowedError", "composer.microphone.refused"],
  ["NotFoundError", "composer.microphone.missing"],
  ["NotReadableError", "composer.microphone.busy"],
  ["SecurityError", "composer.microphone.insecure"],
]);

/** What kept the microphone from opening, in words that help. Whatever has none stays as it is. */
export function toMicrophoneError(error: unknown): unknown {
  const text = error instanceof Error ? texts.get(error.name) : undefined;
  return text ? new Error(i18n.t(text), { cause: error }) : error;
}

import { clampToSafeRevealBoundary, isTextRevealPacingSupported } from "@/rich-text/reveal/text-reveal";

/** In UTF-16 units. */
export const ASSISTANT_MESSAGE_RENDER_CHARACTER_LIMIT = 32_000;

function findCut(text: string): number {
  const limit = ASSISTANT_MESSAGE_RENDER_CHARACTER_LIMIT;
  if (isTextRevealPacingSupported()) return clampToSafeRevealBoundary(text, limit);
  return /[\ud800-\udbff]/.test(text[limit - 1]!) ? limit - 1 : limit;
}

/** The part of a very long reply that is drawn; it cuts no character in two. */
export function capAssistantMessageForRender(text: string): { text: string; capped: boolean } {
  if (text.length <= ASSISTANT_MESSAGE_RENDER_CHARACTER_LIMIT) return { text, capped: false };
  return { text: text.slice(0, findCut(text)), capped: true };
}

/** In milliseconds. Whoever was about to press has seen by then what stands there now. */
const AIMING_MS = 500;

export interface RequestPlaces {
  keys: readonly string[];
  /** When the first of them came. */
  since: number;
  /** Until then a press may be meant for what stood there before. */
  unsureUntil: number;
}

export const NO_REQUESTS: RequestPlaces = { keys: [], since: 0, unsureUntil: 0 };

/**
 * Follows the requests at the end of a conversation, where each that goes or comes moves the others: a press that is on its
 * way then meets another one. After their own answer people know that.
 */
export function followRequests(
  before: RequestPlaces,
  keys: readonly string[],
  isAnsweredHere: (key: string) => boolean,
  now: number,
): RequestPlaces {
  const stays = before.keys.filter((key) => keys.includes(key));
  const gone = before.keys.filter((key) => !keys.includes(key));
  if (gone.length === 0 && stays.length === keys.length) return before;
  const isTakenAway = gone.some((key) => !isAnsweredHere(key));
  const hasAnswered = gone.length > 0 && !isTakenAway && now >= before.unsureUntil;
  const unsureUntil = hasAnswered ? 0 : before.unsureUntil;
  // Nobody has aimed yet at what has only just come itself. A slow hand may be on its way to what went a second ago.
  const wasAimedAt = now < unsureUntil + AIMING_MS || (stays.length > 0 && now - before.since > AIMING_MS);
  const isPushedAway = wasAimedAt && keys.length > stays.length;
  // After an answer the others move up, and are aimed at as before.
  const since = stays.length > 0 ? before.since : now;
  return { keys, since, unsureUntil: isTakenAway || isPushedAway ? now + AIMING_MS : unsureUntil };
}

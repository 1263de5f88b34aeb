/** Gives the answer back, or fails with the error that it reports. */
export function unlessFailed<Payload extends { error?: string | null }>(payload: Payload): Payload {
  if (payload.error) throw new Error(payload.error);
  return payload;
}

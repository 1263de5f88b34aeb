/** A daemon's time; null where there is none, and for a text that is none. */
export function parseTime(text: string | null | undefined): Date | null {
  const time = text ? new Date(text) : null;
  return time && !Number.isNaN(time.getTime()) ? time : null;
}

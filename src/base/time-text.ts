const DAY_MS = 86_400_000;

// Each is made when it is first needed, and once: making one takes longer than drawing the row that it is for.
let timeOfDay: Intl.DateTimeFormat | undefined;
let weekday: Intl.DateTimeFormat | undefined;
let wholeDate: Intl.DateTimeFormat | undefined;

/** In the device's language, with the clock that it uses. */
function formatTimeOfDay(date: Date): string {
  if (!timeOfDay) {
    const options = { hour: "numeric", minute: "2-digit" } as const;
    const { hourCycle } = new Intl.DateTimeFormat(undefined, options).resolvedOptions();
    timeOfDay = new Intl.DateTimeFormat(undefined, { ...options, ...(hourCycle && { hourCycle }) });
  }
  return timeOfDay.format(date);
}

const startOfDay = (date: Date) => new Date(date.getFullYear(), date.getMonth(), date.getDate()).getTime();

/** How many midnights have passed since: 1 for all of yesterday. Below 0 for what is yet to come. */
export function countDaysAgo(date: Date, now = new Date()): number {
  // Rounded, since a day on which the clocks change is an hour longer or shorter.
  return Math.round((startOfDay(now) - startOfDay(date)) / DAY_MS);
}

/** The time of day, after the weekday or the whole date when it was not today. */
export function formatMessageTimestamp(date: Date, now = new Date()): string {
  const time = formatTimeOfDay(date);
  const daysAgo = countDaysAgo(date, now);
  if (daysAgo === 0) return time;
  if (daysAgo > 0 && daysAgo < 7) {
    weekday ??= new Intl.DateTimeFormat(undefined, { weekday: "long" });
    return `${weekday.format(date)} ${time}`;
  }
  wholeDate ??= new Intl.DateTimeFormat(undefined, { day: "numeric", month: "short", year: "numeric" });
  return `${wholeDate.format(date)}, ${time}`;
}

/** The two largest units, "1m 1s" or "25h 1m". */
export function formatDuration(milliseconds: number): string {
  if (!Number.isFinite(milliseconds) || milliseconds < 0) return "0s";
  const seconds = Math.floor(milliseconds / 1000);
  const minutes = Math.floor(seconds / 60);
  const hours = Math.floor(minutes / 60);
  if (minutes === 0) return `${seconds}s`;
  const [large, small] = hours > 0 ? [`${hours}h`, [minutes % 60, "m"]] : [`${minutes}m`, [seconds % 60, "s"]];
  return small[0] === 0 ? large : `${large} ${small.join("")}`;
}

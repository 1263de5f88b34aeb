import type { Page } from "playwright-core";

interface TraceEvent {
  name: string;
  /** X is a task, b and e are the two ends of something that the page has measured itself. */
  ph: string;
  pid: number;
  tid: number;
  /** In microseconds. */
  ts: number;
  dur?: number;
  /** Without the time in which the machine did something else. */
  tdur?: number;
}

async function trace(page: Page, act: () => Promise<unknown>): Promise<TraceEvent[]> {
  const devtools = await page.context().newCDPSession(page);
  const events: TraceEvent[] = [];
  devtools.on("Tracing.dataCollected", ({ value }) => events.push(...(value as unknown as TraceEvent[])));
  const complete = new Promise((resolve) => devtools.once("Tracing.tracingComplete", resolve));
  const categories = "-*,blink.user_timing,disabled-by-default-devtools.timeline";
  await devtools.send("Tracing.start", { transferMode: "ReportEvents", categories });
  await act();
  await devtools.send("Tracing.end");
  await complete;
  await devtools.detach();
  return events.toSorted((one, other) => one.ts - other.ts);
}

/**
 * For how long the page's main thread has been at work between each key and the paint that shows its letter, for a page
 * with `watchKeys`. A busy machine stretches the time on the clock, but hardly this; a slow processor takes as many times
 * longer for all of it.
 */
export async function traceKeys(page: Page, type: () => Promise<unknown>): Promise<number[]> {
  const events = await trace(page, type);
  const keys = events.filter(({ name, ph }) => name === "key" && ph === "b");
  const paints = events.filter(({ name, ph }) => name === "key" && ph === "e");
  const [{ pid, tid }] = keys as [TraceEvent];
  const tasks = events.filter((event) => event.name === "RunTask" && event.pid === pid && event.tid === tid);
  // Letters come to the screen in the order of their keys.
  return keys.map(({ ts: start }, index) => {
    const end = paints[index]!.ts;
    return tasks.reduce((sum, { ts, dur = 0, tdur = 0 }) => {
      const overlap = Math.min(end, ts + dur) - Math.max(start, ts);
      return overlap > 0 ? sum + (tdur * overlap) / dur : sum;
    }, 0);
  });
}

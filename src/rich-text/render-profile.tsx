/* oxlint-disable no-underscore-dangle -- whoever looks into the running app knows the globals by these names */
import { Profiler, type ProfilerOnRenderCallback, type ReactNode } from "react";

/** One commit of a profiled part of the screen, as React reports it. */
interface RenderProfileEntry {
  id: string;
  phase: "mount" | "update" | "nested-update";
  actualDuration: number;
  baseDuration: number;
  startTime: number;
  commitTime: number;
}

/** Global, for whoever looks into the running app; the app itself never reads them. */
const globals = globalThis as typeof globalThis & {
  __RUVAK_RENDER_PROFILE_ENABLED__?: unknown;
  __RUVAK_RENDER_PROFILE__?: RenderProfileEntry[];
  __RUVAK_RENDER_PROFILE_REASONS__?: Record<string, Record<string, number>>;
  __RUVAK_RESET_RENDER_PROFILE__?: () => void;
  location?: { search?: unknown };
};

/** Switched on by the global flag, or by opening the page with `?renderProfile=1`. */
export function isRenderProfileEnabled(): boolean {
  if (globals.__RUVAK_RENDER_PROFILE_ENABLED__ === true) return true;
  const search = globals.location?.search;
  // This runs with each streamed word. Parsing all parameters would take longer than most of what is drawn then.
  return typeof search === "string" && /[?&]renderProfile=1(?:&|$)/.test(search);
}

/** Call it at the start: the address soon names another screen, and no longer the wish. */
export function keepRenderProfileWish(): void {
  if (isRenderProfileEnabled()) globals.__RUVAK_RENDER_PROFILE_ENABLED__ = true;
}

function reset(): void {
  globals.__RUVAK_RENDER_PROFILE__ = [];
  globals.__RUVAK_RENDER_PROFILE_REASONS__ = {};
}

const record: ProfilerOnRenderCallback = (id, phase, actualDuration, baseDuration, startTime, commitTime) => {
  globals.__RUVAK_RESET_RENDER_PROFILE__ = reset;
  globals.__RUVAK_RENDER_PROFILE__ ??= [];
  globals.__RUVAK_RENDER_PROFILE__.push({ id, phase, actualDuration, baseDuration, startTime, commitTime });
};

/**
 * While profiling is on, records every commit of its children under the id. React reports them in development and in a
 * page that was built with `RUVAK_PROFILE=true`.
 */
export function RenderProfile({ id, children }: { id: string; children: ReactNode }) {
  if (!isRenderProfileEnabled()) return children;
  return (
    <Profiler id={id} onRender={record}>
      {children}
    </Profiler>
  );
}

/** Counts, while profiling is on, why something was drawn again. */
export function recordRenderProfileReasons(id: string, reasons: string[]): void {
  if (reasons.length === 0 || !isRenderProfileEnabled()) return;
  globals.__RUVAK_RENDER_PROFILE_REASONS__ ??= {};
  const counts = (globals.__RUVAK_RENDER_PROFILE_REASONS__[id] ??= {});
  for (const reason of reasons) counts[reason] = (counts[reason] ?? 0) + 1;
}

/*
 * Runs the collection of a report and publishes its progress in a store of its own. Each start
 * aborts the run before it, and every change passes a check of its own run's signal, so that two
 * runs never mix in the store.
 */
import { createStore } from "zustand/vanilla";
import { collectAppDiagnostics, type DiagnosticProgressRow, type DiagnosticSubjects } from "./collect-app-diagnostics";

export interface AppDiagnostics {
  isRunning: boolean;
  report: string | null;
  rows: readonly DiagnosticProgressRow[];
}

const nothing: AppDiagnostics = { isRunning: false, report: null, rows: [] };

function withRow(rows: readonly DiagnosticProgressRow[], row: DiagnosticProgressRow): DiagnosticProgressRow[] {
  const isKnown = rows.some(({ id }) => id === row.id);
  // A known row is replaced where it stands, so "running" turns to "done" without a change of
  // order.
  return isKnown ? rows.map((each) => (each.id === row.id ? row : each)) : [...rows, row];
}

/** Gathers the report for one sheet. A run that was overtaken may still wait for a host, but changes nothing more. */
export function createAppDiagnosticRun(collect = collectAppDiagnostics) {
  const store = createStore(() => nothing);
  let controller = new AbortController();

  function stop(): void {
    controller.abort();
    store.setState(nothing);
  }
  async function start(subjects: DiagnosticSubjects): Promise<void> {
    stop();
    // Taken from this run's own controller, because the shared variable points to a newer one
    // after the next start.
    const { signal } = (controller = new AbortController());
    const change = (patch: Partial<AppDiagnostics>) => {
      if (!signal.aborted) store.setState(patch);
    };
    change({ isRunning: true });
    try {
      const onProgress = (row: DiagnosticProgressRow) => change({ rows: withRow(store.getState().rows, row) });
      change({ report: await collect({ ...subjects, signal, onProgress }) });
    } catch (error) {
      console.error("[AppDiagnostics]", error);
    }
    // Reached after a failure too; the report then stays null and the rows gathered so far remain.
    change({ isRunning: false });
  }
  return { store, start, stop };
}

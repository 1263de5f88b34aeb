/*
 * Archives the finished subagents of one agent in a single run and publishes its progress in a
 * store. `setRows` has to come first, since it keeps the rows that a run may take.
 * `archiveFinished` then dismisses provider rows in one call, awaits the managed ones in turn, and
 * ends in idle or failed.
 */
import { createStore, type StoreApi } from "zustand/vanilla";
import type { AgentSnapshot } from "@/session/agent-snapshot";
import { isFinishedSubagent, toManagedRow, type SubagentRow } from "./subagent-row";

export type ArchiveFinishedStatus =
  | { kind: "idle" }
  | { kind: "archiving"; completedCount: number; totalCount: number }
  /** Some could not be archived, and could be tried again. */
  | { kind: "failed"; failedCount: number; totalCount: number };

interface Deps {
  parentAgentId: string;
  getManagedSubagent: (id: string) => AgentSnapshot | undefined;
  archiveManagedSubagent: (id: string) => Promise<unknown>;
  dismissProviderSubagents: (ids: string[]) => void;
}

export interface ArchiveFinishedController {
  status: StoreApi<ArchiveFinishedStatus>;
  setRows: (rows: readonly SubagentRow[]) => void;
  archiveFinished: () => Promise<void>;
}

const idle: ArchiveFinishedStatus = { kind: "idle" };
/**
 * Sorted, so the same rows in another order compare as equal. The kind is part of it because the
 * two kinds have separate ids.
 */
const toSignature = (rows: readonly Pick<SubagentRow, "kind" | "id">[]) =>
  rows
    .map(({ kind, id }) => `${kind}:${id}`)
    .toSorted()
    .join("\0");

/** Takes all subagents away that are done, one after the other. Each is judged again when its turn comes. */
export function createArchiveFinishedSubagents(deps: Deps): ArchiveFinishedController {
  const status = createStore<ArchiveFinishedStatus>(() => idle);
  // `true` replaces the state instead of merging into it; otherwise the counts of a run would
  // linger in the idle state.
  const set = (next: ArchiveFinishedStatus) => status.setState(next, true);
  let eligible: readonly SubagentRow[] = [];
  let failed = "";

  function canArchive(id: string): boolean {
    const agent = deps.getManagedSubagent(id);
    if (!agent || agent.archivedAt || agent.parentAgentId !== deps.parentAgentId) return false;
    return isFinishedSubagent(toManagedRow(agent));
  }

  return {
    status,
    setRows(rows) {
      eligible = rows.filter(isFinishedSubagent);
      // What failed is told until the list is another one.
      if (status.getState().kind === "failed" && toSignature(eligible) !== failed) set(idle);
    },
    async archiveFinished() {
      if (status.getState().kind === "archiving" || eligible.length === 0) return;
      // `setRows` may swap the list while a call is awaited. The run keeps to the rows it began
      // with, so its total stays the same.
      const rows = eligible;
      const provided = rows.filter(({ kind }) => kind === "provider").map(({ id }) => id);
      // With 2 provider rows and 3 managed ones the progress starts at 2 of 5 and ends at 5 of 5.
      let completedCount = provided.length;
      const tell = () => set({ kind: "archiving", completedCount, totalCount: rows.length });
      if (provided.length > 0) deps.dismissProviderSubagents(provided);
      tell();
      const retryable: SubagentRow[] = [];
      for (const row of rows) {
        if (row.kind === "provider") continue;
        if (canArchive(row.id)) {
          try {
            await deps.archiveManagedSubagent(row.id);
          } catch (error) {
            console.warn("[SubagentsTrack] Failed to archive a finished subagent", { id: row.id, error });
            // An agent that is by now archived, gone or busy again is not counted as failed.
            if (canArchive(row.id)) retryable.push(row);
          }
        }
        // Rows that were skipped or failed count as well, so the progress reaches the total.
        completedCount += 1;
        tell();
      }
      // Set before the status, because subscribers run during `set` and may call `setRows`, which
      // compares with this.
      failed = toSignature(retryable);
      const count = retryable.length;
      set(count > 0 ? { kind: "failed", failedCount: count, totalCount: count } : idle);
    },
  };
}

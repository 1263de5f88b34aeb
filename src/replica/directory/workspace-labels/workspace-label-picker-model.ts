import { workspaceLabelKey } from "@/protocol/workspace-labels";
import type { WorkspaceLabelDefinition } from "@/protocol/workspace-records";
import { createObservable } from "./observable-model";
import { buildWorkspaceLabelPickerRows } from "./workspace-label-catalogs";
import { workspaceLabelErrorMessage } from "./workspace-label-error-message";

interface PickerState {
  /** Those on offer. */
  labels: WorkspaceLabelDefinition[];
  /** The names of those that the workspace has. */
  assigned: string[];
  online: boolean;
}

export type WorkspaceLabelPickerModel = ReturnType<typeof createWorkspaceLabelPickerModel>;

/** The labels of one workspace, to be ticked. What was ticked shows once the host has reported the workspace again. */
export function createWorkspaceLabelPickerModel(deps: {
  mutate: (change: { label: WorkspaceLabelDefinition; assigned: boolean }) => Promise<unknown>;
}) {
  let state: PickerState = { labels: [], assigned: [], online: false };
  let error: string | null = null;
  const pending = new Map<string, Promise<boolean>>();
  const { subscribe, snapshot, publish } = createObservable(() => ({
    rows: buildWorkspaceLabelPickerRows(state),
    error,
    online: state.online,
    /** The keys of the labels that are being changed. */
    pendingNames: [...pending.keys()],
  }));

  const change = async (key: string, label: WorkspaceLabelDefinition, assigned: boolean): Promise<boolean> => {
    try {
      await deps.mutate({ label, assigned });
      return true;
    } catch (failure) {
      error = workspaceLabelErrorMessage(failure);
      return false;
    } finally {
      pending.delete(key);
      publish();
    }
  };

  return {
    subscribe,
    snapshot,
    sync(next: PickerState): void {
      state = next;
      publish();
    },
    /** Says whether it worked. A label that is being changed already is left to that change. */
    toggle(label: WorkspaceLabelDefinition, assigned: boolean): Promise<boolean> {
      const key = workspaceLabelKey(label.name);
      const underWay = pending.get(key);
      if (underWay) return underWay;
      error = null;
      const changing = change(key, label, assigned);
      pending.set(key, changing);
      publish();
      return changing;
    },
  };
}

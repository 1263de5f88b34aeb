import { createStore } from "zustand/vanilla";
import { workspaceLabelKey } from "@/protocol/workspace-labels";
import type { WorkspaceLabelDefinition } from "@/protocol/workspace-records";
import { buildWorkspaceLabelPickerRows } from "./workspace-label-catalogs";
import { workspaceLabelErrorMessage } from "./workspace-label-error-message";

interface PickerState {
  /** The labels that can be chosen. */
  labels: WorkspaceLabelDefinition[];
  /** The names of those that the workspace has. */
  assigned: string[];
  online: boolean;
}

interface PickerSnapshot {
  rows: ReturnType<typeof buildWorkspaceLabelPickerRows>;
  online: boolean;
  error: string | null;
  /** The keys of the labels that are being changed. */
  pendingNames: string[];
}

/** The labels of one workspace, to be ticked. What was ticked shows once the host has reported the workspace again. */
export function createWorkspaceLabelPickerModel(deps: {
  mutate: (change: { label: WorkspaceLabelDefinition; assigned: boolean }) => Promise<unknown>;
}) {
  const { getState, setState, subscribe } = createStore<PickerSnapshot>(() => ({
    rows: [],
    online: false,
    error: null,
    pendingNames: [],
  }));
  const pending = new Map<string, Promise<boolean>>();

  const change = async (key: string, label: WorkspaceLabelDefinition, assigned: boolean): Promise<boolean> => {
    let error: string | undefined;
    try {
      await deps.mutate({ label, assigned });
    } catch (failure) {
      error = workspaceLabelErrorMessage(failure);
    }
    pending.delete(key);
    setState({ pendingNames: [...pending.keys()], ...(error !== undefined && { error }) });
    return error === undefined;
  };

  return {
    subscribe,
    snapshot: getState,
    sync: ({ online, ...labels }: PickerState) => setState({ rows: buildWorkspaceLabelPickerRows(labels), online }),
    /** Says whether it worked. A label that is being changed already is left to that change. */
    toggle(label: WorkspaceLabelDefinition, assigned: boolean): Promise<boolean> {
      const key = workspaceLabelKey(label.name);
      const underWay = pending.get(key);
      if (underWay) return underWay;
      const changing = change(key, label, assigned);
      pending.set(key, changing);
      setState({ error: null, pendingNames: [...pending.keys()] });
      return changing;
    },
  };
}

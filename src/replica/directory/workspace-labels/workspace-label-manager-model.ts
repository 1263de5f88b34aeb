import { createStore } from "zustand/vanilla";
import { normalizeWorkspaceLabelName, workspaceLabelKey, type WorkspaceLabelColor } from "@/protocol/workspace-labels";
import type { WorkspaceLabelDefinition } from "@/protocol/workspace-records";
import type { WorkspaceLabelHostState } from "./workspace-label-catalogs";
import { workspaceLabelErrorMessage } from "./workspace-label-error-message";
import type { WorkspaceLabelsController } from "./workspace-labels-controller";

export interface WorkspaceLabelManagerHost extends WorkspaceLabelHostState {
  /** The host's own name. */
  label: string;
}

interface ManagerState {
  hosts: WorkspaceLabelManagerHost[];
  /** Of the chosen host; empty when there is none. */
  serverId: string;
  /** `name` is the label's own, the rest what the person makes of it. */
  draft: { name: string; draftName: string; color: WorkspaceLabelColor } | null;
  query: string;
  error: string | null;
  /** An operation is under way. */
  pending: boolean;
}

function describe(state: ManagerState) {
  const { hosts, serverId, draft, query } = state;
  const host = hosts.find((each) => each.serverId === serverId) ?? null;
  const wanted = query.trim().toLocaleLowerCase();
  const draftKey = draft && workspaceLabelKey(draft.name);
  const editing = host?.labels.find(({ name }) => workspaceLabelKey(name) === draftKey) ?? null;
  const draftName = normalizeWorkspaceLabelName(draft?.draftName ?? "");
  return {
    ...state,
    host,
    /** The labels that match the search. */
    labels: host?.labels.filter(({ name }) => name.toLocaleLowerCase().includes(wanted)) ?? [],
    /** The label that the draft is of, while the host still has it. */
    editing,
    /** Whether there is something to save. */
    dirty: draftName !== "" && editing !== null && (draftName !== editing.name || draft?.color !== editing.color),
  };
}

/** The labels of one host at a time, to be renamed, recoloured and deleted. One operation runs at a time. */
export function createWorkspaceLabelManagerModel(
  operations: Pick<WorkspaceLabelsController, "update" | "inspectDelete" | "delete">,
) {
  const { getState, setState, subscribe } = createStore(() =>
    describe({ hosts: [], serverId: "", draft: null, query: "", error: null, pending: false }),
  );
  let operation: Promise<void> | null = null;

  const change = (changed: Partial<ManagerState>) => setState(describe({ ...getState(), ...changed }));
  const changeWhenIdle = (changed: Partial<ManagerState>) => {
    if (!operation) change(changed);
  };
  const changeDraft = (changed: Partial<NonNullable<ManagerState["draft"]>>) => {
    const { draft } = getState();
    if (draft) change({ draft: { ...draft, ...changed } });
  };

  /** The task gives what has changed by it. */
  const run = (task: () => Promise<Partial<ManagerState>>): Promise<void> => {
    if (operation) return operation;
    operation = task()
      .catch((failure: unknown) => ({ error: workspaceLabelErrorMessage(failure) }))
      .then((changed) => {
        operation = null;
        change({ ...changed, pending: false });
      });
    change({ error: null, pending: true });
    return operation;
  };

  return {
    subscribe,
    snapshot: getState,

    syncHosts(hosts: WorkspaceLabelManagerHost[]): void {
      const stays = operation !== null || hosts.some(({ serverId }) => serverId === getState().serverId);
      change(stays ? { hosts } : { hosts, serverId: hosts[0]?.serverId ?? "", draft: null });
    },
    selectHost(serverId: string): void {
      if (serverId !== getState().serverId) changeWhenIdle({ serverId, draft: null, error: null });
    },

    edit: ({ name, color }: WorkspaceLabelDefinition) =>
      changeWhenIdle({ draft: { name, draftName: name, color }, error: null }),
    cancelEdit: () => changeWhenIdle({ draft: null, error: null }),
    reset: () => changeWhenIdle({ draft: null, query: "", error: null }),
    setDraftName: (draftName: string) => changeDraft({ draftName }),
    setDraftColor: (color: WorkspaceLabelColor) => changeDraft({ color }),
    setQuery: (query: string) => change({ query }),

    async save(): Promise<void> {
      const { serverId, draft, editing, dirty } = getState();
      if (!draft || !editing || !dirty) return;
      const name = normalizeWorkspaceLabelName(draft.draftName);
      return run(async () => {
        await operations.update({
          serverId,
          name: editing.name,
          ...(name !== editing.name && { newName: name }),
          ...(draft.color !== editing.color && { color: draft.color }),
        });
        return { draft: null };
      });
    },
    /** `confirm` hears how many workspaces would lose the label, and decides. */
    async delete(confirm: (affectedWorkspaceCount: number) => Promise<boolean>): Promise<void> {
      const { serverId, editing } = getState();
      if (!editing) return;
      const label = { serverId, name: editing.name };
      return run(async () => {
        const { affectedWorkspaceCount } = await operations.inspectDelete(label);
        if (!(await confirm(affectedWorkspaceCount))) return {};
        await operations.delete(label);
        return { draft: null };
      });
    },
  };
}

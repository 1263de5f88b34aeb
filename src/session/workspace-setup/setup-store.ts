import { createStore, type StoreApi } from "zustand/vanilla";
import type { DaemonClient } from "../../client/daemon-client.ts";
import { i18n } from "../../i18n/i18n.ts";
import type { WorkspaceSetupSnapshot } from "../../protocol/workspace-records.ts";
import { withEntry, withoutKeys } from "../preserve-identity.ts";
import { buildWorkspaceTabPersistenceKey, type WorkspacePlace } from "../workspace-identity.ts";
import { generateDraftId } from "../workspace-tabs/draft-keys.ts";
import { createWorktreeSlug } from "./worktree-slug.ts";

/** What a host has told last of preparing a workspace. */
export interface KnownWorkspaceSetup extends WorkspaceSetupSnapshot {
  workspaceId: string;
  /** In ms since the epoch. */
  updatedAt: number;
}

/** A workspace that is about to be made. */
export interface PendingWorkspaceSetup {
  serverId: string;
  /** From which it is made. */
  sourceDirectory: string;
  displayName?: string;
  creationMethod: "create_worktree" | "open_project";
  /** The same however often it is asked for, so that its host makes it once. */
  creationId: string;
  worktreeSlug: string;
}

export interface WorkspaceSetupStore {
  pendingWorkspaceSetup: PendingWorkspaceSetup | null;
  /** By workspace key, as the next one. */
  snapshots: ReadonlyMap<string, KnownWorkspaceSetup>;
  /** Of which the person has been shown that it went wrong. */
  surfacedFailedSetupKeys: ReadonlySet<string>;
  beginWorkspaceSetup: (setup: Omit<PendingWorkspaceSetup, "creationId" | "worktreeSlug">) => void;
  clearWorkspaceSetup: () => void;
  upsertProgress: (progress: { serverId: string; payload: WorkspaceSetupSnapshot & { workspaceId: string } }) => void;
  /** True once for each failure: the caller that gets it shows the failure. */
  claimFailedSetupSurface: (place: WorkspacePlace) => boolean;
  /** Asks the host, unless all went well or someone has asked already. To be called after each gap in the line, too. */
  ensureSetupStatus: (
    request: WorkspacePlace & { client: Pick<DaemonClient, "fetchWorkspaceSetupStatus"> },
  ) => Promise<void>;
  removeWorkspace: (place: WorkspacePlace) => void;
  clearServer: (serverId: string) => void;
}

type Snapshot = WorkspaceSetupSnapshot | null | undefined;

/** Whether the setup needs the person: it has failed, or waits to be allowed. */
export function shouldSeedWorkspaceSetupTab(snapshot: Snapshot): boolean {
  return snapshot?.status === "failed" || snapshot?.status === "blocked";
}

export function shouldShowWorkspaceSetup(snapshot: Snapshot): boolean {
  if (!snapshot) return false;
  return snapshot.status === "blocked" || snapshot.error !== null || snapshot.detail.commands.length > 0;
}

/** For a setup that its host no longer knows: it has ended with the host that ran it. */
function breakOff({ detail, ...setup }: WorkspaceSetupSnapshot): WorkspaceSetupSnapshot {
  const commands = detail.commands.map((command) =>
    command.status === "running" ? { ...command, status: "failed" as const } : command,
  );
  return {
    ...setup,
    status: "failed",
    detail: { ...detail, commands },
    error: i18n.t("common.errors.hostRestarted"),
  };
}

function without(keys: ReadonlySet<string>, gone: readonly string[]): ReadonlySet<string> {
  return gone.some((key) => keys.has(key)) ? new Set([...keys].filter((key) => !gone.includes(key))) : keys;
}

export function createWorkspaceSetupStore(): StoreApi<WorkspaceSetupStore> {
  const requestedKeys = new Set<string>();
  return createStore<WorkspaceSetupStore>()((set, get) => {
    function forget(keys: readonly string[]): void {
      const { snapshots, surfacedFailedSetupKeys } = get();
      const left = withoutKeys(snapshots, keys);
      const surfaced = without(surfacedFailedSetupKeys, keys);
      if (left !== snapshots || surfaced !== surfacedFailedSetupKeys)
        set({ snapshots: left, surfacedFailedSetupKeys: surfaced });
    }
    return {
      pendingWorkspaceSetup: null,
      snapshots: new Map(),
      surfacedFailedSetupKeys: new Set(),
      beginWorkspaceSetup: (setup) =>
        set({
          pendingWorkspaceSetup: { ...setup, creationId: generateDraftId(), worktreeSlug: createWorktreeSlug() },
        }),
      clearWorkspaceSetup: () => set({ pendingWorkspaceSetup: null }),
      upsertProgress({ serverId, payload }) {
        const key = buildWorkspaceTabPersistenceKey({ serverId, workspaceId: payload.workspaceId });
        if (!key) return;
        const { snapshots, surfacedFailedSetupKeys } = get();
        set({
          snapshots: withEntry(snapshots, key, { ...payload, updatedAt: Date.now() }),
          // The next failure is a new one.
          ...(!shouldSeedWorkspaceSetupTab(payload) && {
            surfacedFailedSetupKeys: without(surfacedFailedSetupKeys, [key]),
          }),
        });
      },
      claimFailedSetupSurface(place) {
        const key = buildWorkspaceTabPersistenceKey(place);
        const { snapshots, surfacedFailedSetupKeys } = get();
        if (!key || surfacedFailedSetupKeys.has(key) || !shouldSeedWorkspaceSetupTab(snapshots.get(key))) return false;
        set({ surfacedFailedSetupKeys: new Set([...surfacedFailedSetupKeys, key]) });
        return true;
      },
      async ensureSetupStatus({ serverId, workspaceId, client }) {
        const key = buildWorkspaceTabPersistenceKey({ serverId, workspaceId });
        const known = key ? get().snapshots.get(key) : undefined;
        if (!key || known?.status === "completed" || requestedKeys.has(key)) return;
        requestedKeys.add(key);
        try {
          const answer = await client.fetchWorkspaceSetupStatus(workspaceId);
          // What the host has told by itself meanwhile is newer.
          if (answer.workspaceId !== workspaceId || get().snapshots.get(key) !== known) return;
          const snapshot = answer.snapshot ?? (known?.status === "running" && breakOff(known));
          if (snapshot) get().upsertProgress({ serverId, payload: { ...snapshot, workspaceId } });
        } catch {
          // Without an answer there is nothing to show. The next call asks again.
        } finally {
          requestedKeys.delete(key);
        }
      },
      removeWorkspace(place) {
        const key = buildWorkspaceTabPersistenceKey(place);
        if (key) forget([key]);
      },
      clearServer(serverId) {
        const { snapshots, surfacedFailedSetupKeys } = get();
        forget([...snapshots.keys(), ...surfacedFailedSetupKeys].filter((key) => key.startsWith(`${serverId}:`)));
      },
    };
  });
}

/** The instance that the app uses. */
export const workspaceSetupStore = createWorkspaceSetupStore();

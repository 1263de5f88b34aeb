import type { ProjectDescriptor, WorkspaceDescriptor } from "@/session/workspace-descriptors";
import { preserveMapIdentity } from "@/session/preserve-identity";
import { sessionStore } from "@/session/session-store";
import type { DirectoryMutation } from "../cache/replica-cache";
import { findRecordChanges } from "./record-changes";
import { clearWorkspaceArchivePending, isWorkspaceArchivePending } from "./workspace-archive-pending";
import {
  applyWorkspaceDelta,
  withProject,
  withWorkspace,
  type WorkspaceDirectory,
  type WorkspaceDirectoryDelta,
} from "./workspace-directory";

export interface WorkspaceDepartures {
  /** The host has removed the workspace: what other stores hold of it can go. */
  onWorkspaceRemoved(workspaceId: string): void;
}

/**
 * One host's workspaces and projects, without those that are being archived. The session holds the same, and so does
 * the device's copy by the changes that each operation hands to `persist`.
 */
export class WorkspaceDirectoryReplica {
  readonly #serverId: string;
  readonly #departures: WorkspaceDepartures;
  readonly #persist: (changes: DirectoryMutation[]) => void;
  #directory: WorkspaceDirectory = { workspaces: new Map(), projects: new Map() };
  #revision = 0;

  constructor(serverId: string, departures: WorkspaceDepartures, persist: (changes: DirectoryMutation[]) => void) {
    this.#serverId = serverId;
    this.#departures = departures;
    this.#persist = persist;
  }

  snapshot(): WorkspaceDirectory {
    return this.#directory;
  }

  /** Changes with every update from the host. */
  get revision(): number {
    return this.#revision;
  }

  applyDelta(delta: WorkspaceDirectoryDelta): void {
    this.#revision += 1;
    const changes = this.#set(applyWorkspaceDelta(this.#directory, delta));
    const isWorkspaceRemoval = delta.kind === "remove" && "id" in delta;
    if (!isWorkspaceRemoval) return this.#persist(changes);
    // The device's copy still has a workspace that was only hidden here.
    this.#persist([...changes, { type: "delete", kind: "workspace", id: delta.id }]);
    clearWorkspaceArchivePending({ serverId: this.#serverId, workspaceId: delta.id });
    this.#departures.onWorkspaceRemoved(delta.id);
  }

  /** What is held already is newer than the device's copy. */
  commitCached({ workspaces, projects }: WorkspaceDirectory): void {
    const held = this.#directory;
    this.#set({
      workspaces: new Map([...workspaces, ...held.workspaces]),
      projects: new Map([...projects, ...held.projects]),
    });
    sessionStore.getState().setHasWorkspaceDirectorySnapshot(this.#serverId, true);
  }

  commitCachedWorkspace(workspace: WorkspaceDescriptor, project: ProjectDescriptor | undefined): void {
    const directory = project ? withProject(this.#directory, project) : this.#directory;
    this.#set(withWorkspace(directory, workspace));
  }

  /** Takes what a refresh has found, and then what was pushed meanwhile. */
  commitSnapshot(directory: WorkspaceDirectory, deltas: readonly WorkspaceDirectoryDelta[]): void {
    this.#revision += 1;
    this.#persist(this.#set(directory));
    for (const delta of deltas) this.applyDelta(delta);
    sessionStore.getState().setHasHydratedWorkspaces(this.#serverId, true);
  }

  acceptWorkspaces(workspaces: readonly WorkspaceDescriptor[]): void {
    this.#persist(this.#set(workspaces.reduce(withWorkspace, this.#directory)));
  }

  acceptProject(project: ProjectDescriptor): void {
    this.#persist(this.#set(withProject(this.#directory, project)));
  }

  /** Only takes it out of sight: the host still has it, and so does the device's copy. */
  removeWorkspace(workspaceId: string): void {
    this.#set(applyWorkspaceDelta(this.#directory, { kind: "remove", id: workspaceId }));
  }

  /** Gives what is new in it. */
  #set(next: WorkspaceDirectory): DirectoryMutation[] {
    const serverId = this.#serverId;
    const before = this.#directory;
    const shown = [...next.workspaces].filter(([workspaceId]) => !isWorkspaceArchivePending({ serverId, workspaceId }));
    const workspaces = preserveMapIdentity(before.workspaces, new Map(shown));
    const projects = preserveMapIdentity(before.projects, next.projects);
    this.#directory = { workspaces, projects };

    const actions = sessionStore.getState();
    actions.setWorkspaces(serverId, workspaces);
    actions.setProjects(serverId, projects.values());
    return [
      ...findRecordChanges(before.workspaces, workspaces, (value) => ({ kind: "workspace", value })),
      ...findRecordChanges(before.projects, projects, (value) => ({ kind: "project", value })),
    ];
  }
}

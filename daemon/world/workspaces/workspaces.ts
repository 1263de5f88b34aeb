import { join, sep } from "node:path";
import { dequal } from "dequal";
import { z } from "zod";
import type { WorkspaceDescriptorPayload } from "../../../src/protocol/workspace-records.ts";
import type { Agents } from "../agents/agents.ts";
import type { Checkouts } from "../checkouts/checkouts.ts";
import { Directory } from "../directory.ts";
import type { Forge } from "../forge/forge.ts";
import { JsonFile } from "../json-file.ts";
import { takeBack } from "../take-back.ts";
import type { Terminals } from "../terminals/terminals.ts";
import type { WorkspaceLabels } from "../workspace-labels.ts";
import { describeWorkspace } from "./describe-workspace.ts";
import type { Project, Projects } from "./projects.ts";
import type { Scripts } from "./scripts.ts";
import { makeWorkspaceId, WorkspaceSchema, type Workspace } from "./workspace.ts";

const WorkspaceFileSchema = z.array(WorkspaceSchema);

interface Neighbours {
  projects: Projects;
  agents: Agents;
  labels: WorkspaceLabels;
  checkouts: Checkouts;
  forge: Forge;
  scripts: Scripts;
  terminals: Terminals;
}

type NewWorkspace = Pick<Workspace, "directory"> & Partial<Workspace>;

/** The places in which agents work: a folder or a worktree each. */
export class Workspaces {
  /** Without the archived ones. */
  readonly directory = new Directory<WorkspaceDescriptorPayload>();
  /** Those that are being put away, until they are. */
  readonly archivings = new Map<string, Promise<string>>();
  /** Those that are being brought back. */
  readonly restorings = new Map<string, Promise<void>>();
  /** Those that are being found or made for a folder, by its path. */
  readonly openings = new Map<string, Promise<WorkspaceDescriptorPayload>>();
  readonly #file: JsonFile<typeof WorkspaceFileSchema>;
  readonly #neighbours: Neighbours;
  readonly #workspaces = new Map<string, Workspace>();
  readonly #archiving = new Set<string>();
  /** Of projects that are off the list, with which they can come back. */
  #strays: readonly Workspace[] = [];

  static async open(home: string, neighbours: Neighbours): Promise<Workspaces> {
    const file = new JsonFile(join(home, "workspaces.json"), WorkspaceFileSchema);
    const workspaces = new Workspaces(file, neighbours);
    const saved = (await file.readSoundParts()) ?? [];
    workspaces.#strays = saved;
    for (const { id } of neighbours.projects.all) workspaces.#readmit(id);
    const open = [...workspaces.#workspaces.values()].filter(({ archivedAt }) => !archivedAt);
    await neighbours.checkouts.recall(open.map(({ directory }) => directory));
    await Promise.all(open.map((workspace) => workspaces.#readAtStart(workspace)));
    return workspaces;
  }

  private constructor(file: JsonFile<typeof WorkspaceFileSchema>, neighbours: Neighbours) {
    this.#file = file;
    this.#neighbours = neighbours;
    const { agents, labels, projects, checkouts, forge, scripts, terminals } = neighbours;
    agents.directory.subscribe(({ entry, previous }) => this.refresh((entry ?? previous)?.workspaceId));
    agents.news.add((news) => {
      if (news.kind !== "event" || news.event.type !== "timeline") return;
      const { item } = news.event;
      const mayHaveWritten = item.type === "tool_call" && ["edit", "write", "shell"].includes(item.detail.type);
      const workspaceId = agents.directory.get(news.agentId)?.workspaceId;
      if (mayHaveWritten && item.status !== "running" && workspaceId) void this.readCheckout(workspaceId);
    });
    const refreshFolder = (folder: string) => {
      for (const workspace of this.#workspaces.values()) {
        if (workspace.directory !== folder) continue;
        this.refresh(workspace.id);
        void scripts.read(workspace);
        if (checkouts.get(folder))
          projects
            .lookForRepository(workspace.projectId)
            .catch((error: unknown) => console.error("[Workspaces]", error));
      }
    };
    scripts.changes.add((workspaceId) => this.refresh(workspaceId));
    terminals.changes.add(({ info }) => this.refresh(info.workspaceId));
    checkouts.changes.add(refreshFolder);
    forge.changes.add(refreshFolder);
    labels.assignments.add((workspaceId) => this.refresh(workspaceId));
    projects.directory.subscribe(({ id, entry }) => {
      if (entry) this.#readmit(id);
      if (entry) for (const workspace of this.inProject(id)) this.refresh(workspace.id);
    });
  }

  /** The archived ones too. */
  inProject(projectId: string): Workspace[] {
    return [...this.#workspaces.values()].filter((workspace) => workspace.projectId === projectId);
  }

  /** Of the archived ones too, and of those that went with their project. */
  get folders(): ReadonlySet<string> {
    return new Set([...this.#workspaces.values(), ...this.#strays].map(({ directory }) => directory));
  }

  /** The archived ones too. */
  has(id: string): boolean {
    return this.#workspaces.has(id);
  }

  /** False for one that is archived, or is being archived. */
  isOpen(id: string): boolean {
    const workspace = this.#workspaces.get(id);
    return !workspace?.archiving && !workspace?.archivedAt;
  }

  /** Throws when there is no such workspace. */
  get(id: string): Workspace {
    const workspace = this.#workspaces.get(id);
    if (!workspace) throw new Error("This host has no such workspace.");
    return workspace;
  }

  /** The one that was made under this key, if there is any. */
  findMade(creationKey: string): WorkspaceDescriptorPayload | undefined {
    return this.directory.entries.find(({ id }) => this.get(id).creationKey === creationKey);
  }

  /** The project that a folder belongs to, if it is a workspace's or lies in one. */
  findProject(folder: string): string | undefined {
    const around = [...this.#workspaces.values()].filter(({ directory }) =>
      `${folder}${sep}`.startsWith(directory + sep),
    );
    return around.toSorted((one, other) => other.directory.length - one.directory.length)[0]?.projectId;
  }

  /** As clients see it. Throws when it is archived. */
  describe(id: string): WorkspaceDescriptorPayload {
    const descriptor = this.directory.get(id);
    if (!descriptor) throw new Error("This host has no such workspace, or it is archived.");
    return descriptor;
  }

  async add(project: Project, wanted: NewWorkspace): Promise<WorkspaceDescriptorPayload> {
    const id = wanted.id ?? makeWorkspaceId();
    if (this.#workspaces.has(id)) throw new Error("There is a workspace with this id already.");
    const workspace = {
      isWorktree: false,
      branch: null,
      title: null,
      pinnedAt: null,
      createdAt: new Date().toISOString(),
      archivedAt: null,
      ...wanted,
      id,
      projectId: project.id,
    };
    this.#workspaces.set(id, workspace);
    try {
      await Promise.all([this.readCheckout(id), this.#save()]);
    } catch (error) {
      this.#workspaces.delete(id);
      this.directory.delete(id);
      throw error;
    }
    return this.describe(id);
  }

  /** Resolves when the disk has it; where that can't be, it is taken back. */
  async change(id: string, change: Partial<Workspace>): Promise<void> {
    const before = this.get(id);
    this.#set({ ...before, ...change });
    try {
      await this.#save();
    } catch (error) {
      const now = this.#workspaces.get(id);
      if (now) this.#set({ ...now, ...takeBack(now, change, before) });
      throw error;
    }
  }

  /**
   * Tells clients that the workspace is being archived. They hear nothing else of it until that is done, since its
   * folder is taken apart meanwhile.
   */
  async beginArchiving(id: string, archiving: NonNullable<Workspace["archiving"]>): Promise<void> {
    await this.change(id, { archiving });
    const descriptor = this.directory.get(id);
    if (descriptor) this.directory.set(id, { ...descriptor, archivingAt: archiving.at });
    this.#archiving.add(id);
  }

  /**
   * The workspace counts as archived from now on, even if this can't be written before the next start. With null it
   * stays open after all.
   */
  endArchiving(id: string, archivedAt: string | null): void {
    this.#archiving.delete(id);
    this.#set({ ...this.get(id), archivedAt, archiving: undefined });
    this.#save().catch((error: unknown) => console.error("[Workspaces]", error));
  }

  /** Those that the daemon's end has left half put away. */
  get halfArchived(): string[] {
    return [...this.#workspaces.values()].filter(({ archiving }) => archiving).map(({ id }) => id);
  }

  /**
   * Removes workspaces together with their project, and forgets their labels. Those that are open count as archived at
   * that moment, and all folders stay. If the project's removal can't be written, the workspaces are back.
   */
  async remove(workspaces: readonly Workspace[], removedAt: string, projectRemoved: Promise<void>): Promise<void> {
    for (const { id } of workspaces) {
      this.#workspaces.delete(id);
      this.#archiving.delete(id);
      this.directory.delete(id);
    }
    try {
      await projectRemoved;
    } catch (error) {
      for (const workspace of workspaces) this.#set(workspace);
      throw error;
    }
    const archived = workspaces.map((workspace) => ({
      ...workspace,
      archivedAt: workspace.archivedAt ?? removedAt,
      archiving: undefined, // Else the next start would put it away, though it may have come back.
    }));
    this.#strays = [...this.#strays, ...archived];
    // Without their project they mean nothing at the next start, so that this need not succeed.
    const labels = workspaces.map(({ id }) => this.#neighbours.labels.forget(id));
    await Promise.all([this.#save(), ...labels]).catch((error: unknown) => console.error("[Workspaces]", error));
  }

  #readmit(projectId: string): void {
    const back = this.#strays.filter((workspace) => workspace.projectId === projectId);
    if (back.length === 0) return;
    this.#strays = this.#strays.filter((workspace) => !back.includes(workspace));
    for (const workspace of back) this.#workspaces.set(workspace.id, workspace);
  }

  /** A checkout that is known from before is looked at again once a client follows it. */
  async #readAtStart(workspace: Workspace): Promise<void> {
    const { id, directory, projectId } = workspace;
    const { checkouts, projects, scripts } = this.#neighbours;
    if (!checkouts.get(directory)) return this.readCheckout(id);
    await Promise.all([projects.lookForIcon(projectId), scripts.read(workspace)]);
    this.refresh(id);
  }

  /** To be called when something may have changed in its folder. */
  async readCheckout(id: string): Promise<void> {
    const workspace = this.#workspaces.get(id);
    if (workspace) {
      const { checkouts, projects, scripts } = this.#neighbours;
      await Promise.all([
        checkouts.refresh(workspace.directory),
        projects.lookForIcon(workspace.projectId),
        scripts.read(workspace),
      ]);
    }
    this.refresh(id);
  }

  /** Tells clients what is new of it, if there is anything. */
  refresh(id: string | undefined): void {
    const workspace = id === undefined ? undefined : this.#workspaces.get(id);
    if (!workspace) return;
    if (workspace.archivedAt) return this.directory.delete(workspace.id);
    if (this.#archiving.has(workspace.id)) return;
    const before = this.directory.get(workspace.id);
    const descriptor = this.#describe(workspace);
    if (before?.status === descriptor.status) descriptor.statusEnteredAt = before.statusEnteredAt;
    if (dequal(before, descriptor)) return;
    this.directory.set(workspace.id, descriptor);
    if (before && !dequal(before.project, descriptor.project)) this.#neighbours.agents.republish(workspace.id);
  }

  #set(workspace: Workspace): void {
    this.#workspaces.set(workspace.id, workspace);
    this.refresh(workspace.id);
  }

  #describe(workspace: Workspace): WorkspaceDescriptorPayload {
    const { projects, agents, labels, checkouts, forge, scripts, terminals } = this.#neighbours;
    const checkout = checkouts.get(workspace.directory);
    return describeWorkspace({
      workspace,
      project: projects.get(workspace.projectId),
      checkout,
      isRefused: checkouts.refusalOf(workspace.directory) !== undefined,
      forgeAnswer: forge.get(workspace.directory),
      isMerged: forge.isMerged(workspace.directory, checkout?.commit ?? null),
      agents: agents
        .inWorkspace(workspace.id)
        .map(({ snapshot }) => snapshot)
        .filter(({ archivedAt }) => !archivedAt),
      terminals: terminals.list({ workspaceId: workspace.id }),
      labels: labels.of(workspace.id),
      scripts: scripts.of(workspace.id),
    });
  }

  #save(): Promise<void> {
    return this.#file.write([...this.#workspaces.values(), ...this.#strays]);
  }
}

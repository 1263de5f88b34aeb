import { randomBytes } from "node:crypto";
import { join } from "node:path";
import { dequal } from "dequal";
import { z } from "zod";
import type { WorkspaceDescriptorPayload } from "../../../src/protocol/workspace-records.ts";
import type { Agents } from "../agents/agents.ts";
import type { Checkouts } from "../checkouts/checkouts.ts";
import { Directory } from "../directory.ts";
import type { Forge } from "../forge/forge.ts";
import { JsonFile } from "../json-file.ts";
import type { WorkspaceLabels } from "../workspace-labels.ts";
import { describeWorkspace } from "./describe-workspace.ts";
import type { Project, Projects } from "./projects.ts";
import type { Scripts } from "./scripts.ts";
import { WorkspaceSchema, type Workspace } from "./workspace.ts";

const WorkspaceFileSchema = z.array(WorkspaceSchema);

interface Neighbours {
  projects: Projects;
  agents: Agents;
  labels: WorkspaceLabels;
  checkouts: Checkouts;
  forge: Forge;
  scripts: Scripts;
}

type NewWorkspace = Pick<Workspace, "directory"> & Partial<Workspace>;

/** The places in which agents work: a folder or a worktree each. */
export class Workspaces {
  /** Without the archived ones. */
  readonly directory = new Directory<WorkspaceDescriptorPayload>();
  readonly #file: JsonFile<typeof WorkspaceFileSchema>;
  readonly #neighbours: Neighbours;
  readonly #workspaces = new Map<string, Workspace>();
  readonly #archiving = new Set<string>();

  static async open(home: string, neighbours: Neighbours): Promise<Workspaces> {
    const file = new JsonFile(join(home, "workspaces.json"), WorkspaceFileSchema);
    const workspaces = new Workspaces(file, neighbours);
    const saved = (await file.read()) ?? [];
    for (const workspace of saved) workspaces.#workspaces.set(workspace.id, workspace);
    const open = saved.filter(({ archivedAt }) => !archivedAt);
    await Promise.all(open.map(({ id }) => workspaces.readCheckout(id)));
    return workspaces;
  }

  private constructor(file: JsonFile<typeof WorkspaceFileSchema>, neighbours: Neighbours) {
    this.#file = file;
    this.#neighbours = neighbours;
    const { agents, labels, projects, checkouts, forge, scripts } = neighbours;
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
      }
    };
    scripts.changes.add((workspaceId) => this.refresh(workspaceId));
    checkouts.changes.add(refreshFolder);
    forge.changes.add(refreshFolder);
    labels.assignments.add((workspaceId) => this.refresh(workspaceId));
    projects.directory.subscribe(({ id, entry }) => {
      if (entry) for (const workspace of this.inProject(id)) this.refresh(workspace.id);
    });
  }

  /** The archived ones too. */
  inProject(projectId: string): Workspace[] {
    return [...this.#workspaces.values()].filter((workspace) => workspace.projectId === projectId);
  }

  /** Of the archived ones too. */
  get folders(): ReadonlySet<string> {
    return new Set([...this.#workspaces.values()].map(({ directory }) => directory));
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

  /** As clients see it. Throws when it is archived. */
  describe(id: string): WorkspaceDescriptorPayload {
    const descriptor = this.directory.get(id);
    if (!descriptor) throw new Error("This host has no such workspace, or it is archived.");
    return descriptor;
  }

  async add(project: Project, wanted: NewWorkspace): Promise<WorkspaceDescriptorPayload> {
    const id = wanted.id ?? `wks_${randomBytes(8).toString("hex")}`;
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
    await Promise.all([this.readCheckout(id), this.#save()]);
    return this.describe(id);
  }

  async change(id: string, change: Partial<Workspace>): Promise<void> {
    this.#workspaces.set(id, { ...this.get(id), ...change });
    this.refresh(id);
    await this.#save();
  }

  /** Tells clients so. They hear nothing else of it until it is archived, while its folder is taken apart. */
  beginArchiving(id: string, archivingAt: string): void {
    const descriptor = this.directory.get(id);
    if (descriptor) this.directory.set(id, { ...descriptor, archivingAt });
    this.#archiving.add(id);
  }

  /** For good, with its labels. Its folder stays. */
  async remove(id: string): Promise<void> {
    this.#workspaces.delete(id);
    this.directory.delete(id);
    await Promise.all([this.#save(), this.#neighbours.labels.forget(id)]);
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
    if (workspace.archivedAt) {
      this.#archiving.delete(workspace.id);
      return this.directory.delete(workspace.id);
    }
    if (this.#archiving.has(workspace.id)) return;
    const before = this.directory.get(workspace.id);
    const descriptor = this.#describe(workspace);
    if (before?.status === descriptor.status) descriptor.statusEnteredAt = before.statusEnteredAt;
    if (dequal(before, descriptor)) return;
    this.directory.set(workspace.id, descriptor);
    if (before && !dequal(before.project, descriptor.project)) this.#neighbours.agents.republish(workspace.id);
  }

  #describe(workspace: Workspace): WorkspaceDescriptorPayload {
    const { projects, agents, labels, checkouts, forge, scripts } = this.#neighbours;
    return describeWorkspace({
      workspace,
      project: projects.get(workspace.projectId),
      checkout: checkouts.get(workspace.directory),
      forgeAnswer: forge.get(workspace.directory),
      agents: agents
        .inWorkspace(workspace.id)
        .map(({ snapshot }) => snapshot)
        .filter(({ archivedAt }) => !archivedAt),
      labels: labels.of(workspace.id),
      scripts: scripts.of(workspace.id),
    });
  }

  #save(): Promise<void> {
    return this.#file.write([...this.#workspaces.values()]);
  }
}

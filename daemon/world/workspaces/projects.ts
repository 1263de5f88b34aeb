import { realpath, stat } from "node:fs/promises";
import { basename, join, resolve } from "node:path";
import { z } from "zod";
import { newId } from "../../../src/base/random.ts";
import {
  ProjectIconPayloadSchema,
  type WorkspaceProjectDescriptorPayload,
} from "../../../src/protocol/project-records.ts";
import { Directory } from "../directory.ts";
import { findRemoteUrl, findRoots } from "../checkouts/read-checkout.ts";
import { expandHome } from "../files/from-home.ts";
import { JsonFile } from "../json-file.ts";
import { findIconFile } from "./project-icon.ts";

/** What has a default can be wrong in the file without costing the project, and all workspaces with it. */
const ProjectSchema = z.object({
  id: z.string(),
  root: z.string(),
  isGit: z.boolean(),
  remoteUrl: z.string().nullable().default(null),
  customName: z.string().nullable().default(null),
  /** Chosen by the user. Its revision changes with it. */
  icon: ProjectIconPayloadSchema.extend({ revision: z.string() }).nullable().default(null),
  /** It is off the list, and kept for the day on which it is added again. */
  isRemoved: z.boolean().optional(),
  /** When it was removed last: what went with it was archived at that moment. */
  removedAt: z.string().optional(),
});
export type Project = z.infer<typeof ProjectSchema>;
const ProjectFileSchema = z.array(ProjectSchema);

/** Clients can tell it from other failures. */
export class FolderNotFoundError extends Error {}

/** The folders that the user works on; the worktrees of a repository belong to one project. */
export class Projects {
  readonly directory = new Directory<WorkspaceProjectDescriptorPayload>();
  readonly #file: JsonFile<typeof ProjectFileSchema>;
  readonly #projects = new Map<string, Project>();
  /** By folder. */
  readonly #removed = new Map<string, Project>();
  /** Of the icons in the projects' own files, by project. */
  readonly #iconRevisions = new Map<string, string>();

  static async open(home: string): Promise<Projects> {
    const file = new JsonFile(join(home, "projects.json"), ProjectFileSchema);
    const projects = new Projects(file);
    const saved = (await file.readSoundParts()) ?? [];
    await Promise.all(saved.map((project) => projects.#findIconRevision(project)));
    for (const project of saved) {
      if (project.isRemoved) projects.#removed.set(project.root, project);
      else projects.#set(project);
    }
    return projects;
  }

  private constructor(file: JsonFile<typeof ProjectFileSchema>) {
    this.#file = file;
  }

  get all(): Project[] {
    return [...this.#projects.values()];
  }

  /** Throws when there is no such project. */
  get(id: string): Project {
    const project = this.#projects.get(id);
    if (!project) throw new Error("This host has no such project.");
    return project;
  }

  /** The project of a folder: the one that is there, or a new one. */
  async add(folder: string): Promise<Project> {
    const path = resolve(expandHome(folder));
    const isFolder = await stat(path).then(
      (found) => found.isDirectory(),
      () => false,
    );
    if (!isFolder) throw new FolderNotFoundError(`There is no folder ${path}.`);
    const roots = await findRoots(path);
    const root = roots?.mainRoot ?? path;
    const foundUrl = roots ? await findRemoteUrl(path) : null;
    // Clients know a project by its address. A second checkout of it stands for itself, and leaves the first in its place.
    const remoteUrl = this.all.some((project) => project.remoteUrl === foundUrl) ? null : foundUrl;
    const find = () => this.all.find((project) => project.root === root);
    const known = find();
    if (known) return known;
    const { isRemoved: _isRemoved, ...former } = this.#removed.get(root) ?? {
      id: newId(),
      customName: null,
      icon: null,
    };
    const project = { ...former, root, isGit: Boolean(roots), remoteUrl };
    await this.#findIconRevision(project);
    return find() ?? this.#write(project); // Another client may have opened the same folder meanwhile.
  }

  /** Where that can't be written, it is taken back; so it is with a removal. */
  async change(project: Project): Promise<Project> {
    await this.#findIconRevision(project);
    return this.#write(project);
  }

  async #write(project: Project): Promise<Project> {
    const before = this.#projects.get(project.id);
    this.#set(project);
    try {
      await this.#save();
    } catch (error) {
      if (before) this.#set(before);
      else this.#delete(project.id);
      throw error;
    }
    return project;
  }

  async remove(id: string, removedAt: string): Promise<void> {
    const before = this.get(id);
    this.#delete(id);
    this.#removed.set(before.root, { ...before, isRemoved: true, removedAt });
    try {
      await this.#save();
    } catch (error) {
      this.#set(before);
      throw error;
    }
  }

  /** To be called when something may have changed in its folder. */
  async lookForIcon(id: string): Promise<void> {
    const project = this.#projects.get(id);
    const hasChanged = project && (await this.#findIconRevision(project));
    if (hasChanged && this.#projects.get(id) === project) this.#set(project);
  }

  /** To be called when git knows the project's folder: a plain one can become a repository. */
  async lookForRepository(id: string): Promise<void> {
    const known = this.#projects.get(id);
    if (!known || known.isGit) return;
    const [roots, path] = await Promise.all([findRoots(known.root), realpath(known.root)]);
    const project = this.#projects.get(id);
    // Its address stays out of this: clients keep the project's place in their lists under its key.
    if (roots?.mainRoot === path && project?.isGit === false) await this.change({ ...project, isGit: true });
  }

  async #findIconRevision({ id, root }: Project): Promise<boolean> {
    const revision = (await findIconFile(root))?.revision ?? "none";
    const hasChanged = revision !== this.#iconRevisions.get(id);
    this.#iconRevisions.set(id, revision);
    return hasChanged;
  }

  #set(project: Project): void {
    this.#projects.set(project.id, project);
    const projectIconRevision = project.icon?.revision ?? this.#iconRevisions.get(project.id);
    this.directory.set(project.id, { ...describeProject(project), projectIconRevision });
  }

  #delete(id: string): void {
    this.#projects.delete(id);
    this.directory.delete(id);
  }

  #save(): Promise<void> {
    const removed = [...this.#removed.values()].filter(({ id }) => !this.#projects.has(id));
    return this.#file.write([...this.all, ...removed]);
  }
}

export function describeProject({
  id,
  root,
  isGit,
  remoteUrl,
  customName,
  icon,
}: Project): WorkspaceProjectDescriptorPayload {
  return {
    projectId: id,
    projectKey: remoteUrl ?? root,
    projectDisplayName: customName ?? basename(root),
    projectCustomName: customName,
    projectCustomIconRevision: icon?.revision ?? null,
    projectRootPath: root,
    projectKind: isGit ? "git" : "non_git",
  };
}

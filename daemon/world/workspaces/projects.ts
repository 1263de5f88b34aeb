import { stat } from "node:fs/promises";
import { basename, join, resolve } from "node:path";
import { z } from "zod";
import { newId } from "../../../src/base/random.ts";
import {
  ProjectIconPayloadSchema,
  type WorkspaceProjectDescriptorPayload,
} from "../../../src/protocol/project-records.ts";
import { Directory } from "../directory.ts";
import { findRemoteUrl, findRoots } from "../checkouts/read-checkout.ts";
import { JsonFile } from "../json-file.ts";

const ProjectSchema = z.object({
  id: z.string(),
  root: z.string(),
  isGit: z.boolean(),
  remoteUrl: z.string().nullable(),
  customName: z.string().nullable(),
  /** Chosen by the user. Its revision changes with it. */
  icon: ProjectIconPayloadSchema.extend({ revision: z.string() }).nullable(),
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

  static async open(home: string): Promise<Projects> {
    const file = new JsonFile(join(home, "projects.json"), ProjectFileSchema);
    return new Projects(file, (await file.read()) ?? []);
  }

  private constructor(file: JsonFile<typeof ProjectFileSchema>, saved: readonly Project[]) {
    this.#file = file;
    for (const project of saved) this.#set(project);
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
    const path = resolve(folder);
    const isFolder = await stat(path).then(
      (found) => found.isDirectory(),
      () => false,
    );
    if (!isFolder) throw new FolderNotFoundError(`There is no folder ${path}.`);
    const roots = await findRoots(path);
    const root = roots?.mainRoot ?? path;
    const remoteUrl = roots ? await findRemoteUrl(path) : null;
    const known = this.all.find((project) => project.root === root);
    return known ?? this.change({ id: newId(), root, isGit: Boolean(roots), remoteUrl, customName: null, icon: null });
  }

  async change(project: Project): Promise<Project> {
    this.#set(project);
    await this.#save();
    return project;
  }

  async remove(id: string): Promise<void> {
    this.#projects.delete(id);
    this.directory.delete(id);
    await this.#save();
  }

  #set(project: Project): void {
    this.#projects.set(project.id, project);
    this.directory.set(project.id, describeProject(project));
  }

  #save(): Promise<void> {
    return this.#file.write(this.all);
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
    projectIconRevision: icon?.revision ?? "automatic",
    projectRootPath: root,
    projectKind: isGit ? "git" : "non_git",
  };
}

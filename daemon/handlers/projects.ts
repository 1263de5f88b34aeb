import { mkdir, stat } from "node:fs/promises";
import { basename, isAbsolute, join } from "node:path";
import { toErrorMessage } from "../../src/base/error-message.ts";
import { newId } from "../../src/base/random.ts";
import type { ProjectCreateDirectoryErrorCode } from "../../src/protocol/project-messages.ts";
import type { MessageFamily } from "../sessions/message-family.ts";
import { expandHome } from "../world/files/from-home.ts";
import { addProject } from "../world/workspaces/add-project.ts";
import { cloneRepository } from "../world/workspaces/clone-repository.ts";
import { describeForClient } from "../world/workspaces/links-for-client.ts";
import { openWorkspace } from "../world/workspaces/make-workspace.ts";
import { findProjectIcon, readUploadedIcon } from "../world/workspaces/project-icon.ts";
import { removeProject } from "../world/workspaces/remove-project.ts";
import { FolderNotFoundError, type Project } from "../world/workspaces/projects.ts";

/** What the app can tell the user to mend comes back as an answer; everything else is a failure. */
function describeMissingFolder(error: unknown): { error: string; errorCode: "directory_not_found" } {
  if (!(error instanceof FolderNotFoundError)) throw error;
  return { error: error.message, errorCode: "directory_not_found" };
}

const creationErrors: Record<string, ProjectCreateDirectoryErrorCode> = {
  EEXIST: "directory_exists",
  ENOENT: "parent_directory_not_found",
  ENOTDIR: "parent_directory_not_found",
  EACCES: "permission_denied",
  EPERM: "permission_denied",
};

function refuseFolder(error: string, errorCode: ProjectCreateDirectoryErrorCode) {
  return { directoryPath: null, project: null, error, errorCode };
}

async function readIcon(project: Project) {
  return project.icon ?? (await findProjectIcon(project.root));
}

export const projects: MessageFamily = {
  features: [
    "projectList",
    "projectAdd",
    "projectRemove",
    "projectCreateDirectory",
    "projectCustomIcon",
    "stableProjectIdentity",
    "projectGithubClone",
    "workspaceGithubRepositorySearch",
  ],
  handlers: {
    "project.list.request"({ sync: cursor }, { world }) {
      const { entries, sync } = world.projects.directory.sync(cursor);
      return { projects: entries, sync };
    },
    async "project.add.request"({ cwd }, { world }) {
      try {
        const { id } = await addProject(world, cwd);
        return { project: world.projects.directory.get(id) ?? null, error: null };
      } catch (error) {
        return { project: null, ...describeMissingFolder(error) };
      }
    },
    async open_project_request({ cwd }, { world, isHere }) {
      try {
        return { workspace: describeForClient(await openWorkspace(world, cwd), isHere), error: null };
      } catch (error) {
        return { workspace: null, ...describeMissingFolder(error) };
      }
    },
    async "project.create_directory.request"({ parentPath: typedPath, name }, { world: { projects: all } }) {
      const parentPath = expandHome(typedPath);
      const isName =
        name.trim() === name && name === basename(name) && !["", ".", ".."].includes(name) && !name.includes("\0");
      if (!isAbsolute(parentPath)) return refuseFolder("The folder above it has no full path.", "invalid_name");
      if (!isName) return refuseFolder("This can't be the name of a folder.", "invalid_name");
      const directoryPath = join(parentPath, name);
      try {
        await stat(parentPath);
        await mkdir(directoryPath);
      } catch (error) {
        const { code = "", message } = error as NodeJS.ErrnoException;
        return refuseFolder(message, creationErrors[code] ?? "filesystem_error");
      }
      try {
        const { id } = await all.add(directoryPath);
        return { directoryPath, project: all.directory.get(id) ?? null, error: null, errorCode: null };
      } catch (failure) {
        const error = `The directory was created, but is no project yet: ${toErrorMessage(failure)}`;
        return { directoryPath, project: null, error, errorCode: "registration_failed" };
      }
    },

    "workspace.github.search_repositories.request": ({ query, limit = 30 }, { world }) =>
      world.accountRepositories.search(query, limit),
    async "project.github.clone.request"({ repo, targetDirectory, cloneProtocol }, { world: { projects: all } }) {
      try {
        const checkoutPath = await cloneRepository(repo, targetDirectory, cloneProtocol);
        const { id } = await all.add(checkoutPath);
        return { repo, checkoutPath, project: all.directory.get(id) ?? null, error: null };
      } catch (error) {
        return { repo, checkoutPath: null, project: null, error: toErrorMessage(error) };
      }
    },

    async "project.rename.request"({ projectId, customName }, { world: { projects: all } }) {
      const wanted = customName?.trim() || null;
      await all.change({ ...all.get(projectId), customName: wanted });
      return { projectId, accepted: true, customName: wanted, error: null };
    },
    async "project.remove.request"({ projectId }, { world }) {
      return { projectId, accepted: true, removedWorkspaceIds: await removeProject(world, projectId), error: null };
    },

    async "project.icon.set.request"({ projectId, source }, { world: { projects: all } }) {
      const icon = source.type === "upload" ? { ...readUploadedIcon(source.data), revision: newId() } : null;
      await all.change({ ...all.get(projectId), icon });
      return { projectId, accepted: true, error: null };
    },
    async "project.icon.get.request"({ projectId }, { world: { projects: all } }) {
      return { projectId, icon: await readIcon(all.get(projectId)), error: null };
    },
    async project_icon_request({ cwd }, { world: { projects: all } }) {
      const project = all.all.find(({ root }) => cwd === root || cwd.startsWith(join(root, "/")));
      return { cwd, icon: project ? await readIcon(project) : await findProjectIcon(cwd), error: null };
    },
  },
  events: {
    "project.update":
      ({ projects: { directory } }) =>
      (push) =>
        directory.subscribe(({ id: projectId, entry: project, seq }) => {
          const change = project ? { kind: "upsert" as const, project } : { kind: "remove" as const, projectId };
          push({ type: "project.update", payload: { ...change, generation: directory.generation, seq } });
        }),
  },
};

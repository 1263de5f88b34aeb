import type { ProjectIconSource } from "../../protocol/project-records.ts";
import type { ClientCore } from "../client-core.ts";
import type { FieldsOf } from "../message-types.ts";
import { createAsk, granted } from "./ask.ts";

type ListOptions = FieldsOf<"project.list.request"> & { requestId?: string };

const CLONE_TIMEOUT_MS = 300_000;

/** A host's projects. Where an answer has an `error`, that says what went wrong; the other operations fail with it. */
export function projectOperations({ requests }: ClientCore) {
  const ask = createAsk(requests);

  return {
    /** Takes the request id alone, too. */
    listProjects(options: string | ListOptions = {}) {
      const { requestId, sync } = typeof options === "string" ? { requestId: options } : options;
      return ask({ type: "project.list.request", sync }, requestId);
    },

    /** Opens a workspace for the directory; `addProject` adds the project alone. */
    openProject: (cwd: string, requestId?: string) => ask({ type: "open_project_request", cwd }, requestId),
    addProject: (cwd: string, requestId?: string) => ask({ type: "project.add.request", cwd }, requestId),
    createProjectDirectory: (directory: FieldsOf<"project.create_directory.request">, requestId?: string) =>
      ask({ type: "project.create_directory.request", ...directory }, requestId),
    searchGithubRepositories: (search: FieldsOf<"workspace.github.search_repositories.request">, requestId?: string) =>
      ask({ type: "workspace.github.search_repositories.request", ...search }, requestId),
    cloneGithubProject: (clone: FieldsOf<"project.github.clone.request">, requestId?: string) =>
      ask({ type: "project.github.clone.request", ...clone }, requestId, CLONE_TIMEOUT_MS),

    async renameProject(projectId: string, customName: string | null, requestId?: string) {
      const answer = await ask({ type: "project.rename.request", projectId, customName }, requestId);
      return { customName: granted(answer, "renameProject rejected").customName };
    },
    async removeProject(projectId: string, requestId?: string) {
      const answer = await ask({ type: "project.remove.request", projectId }, requestId);
      return { removedWorkspaceIds: granted(answer, "removeProject rejected").removedWorkspaceIds };
    },

    async setProjectIcon(projectId: string, source: ProjectIconSource, requestId?: string): Promise<void> {
      granted(await ask({ type: "project.icon.set.request", projectId, source }, requestId), "setProjectIcon rejected");
    },
    getProjectIcon: (projectId: string, requestId?: string) =>
      ask({ type: "project.icon.get.request", projectId }, requestId),
    /** For hosts without custom icons. */
    requestProjectIcon: (cwd: string, requestId?: string) => ask({ type: "project_icon_request", cwd }, requestId),

    readProjectConfig: (repoRoot: string, requestId?: string) =>
      ask({ type: "read_project_config_request", repoRoot }, requestId),
    /** Writes nothing when the file is no longer at `expectedRevision`. */
    writeProjectConfig: ({ requestId, ...change }: FieldsOf<"write_project_config_request"> & { requestId?: string }) =>
      ask({ type: "write_project_config_request", ...change }, requestId),
  };
}

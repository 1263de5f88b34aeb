import type { ProjectConfigRpcError } from "../../src/protocol/project-config.ts";
import type { MessageFamily } from "../sessions/message-family.ts";
import type { World } from "../world/world.ts";
import { readProjectConfig, writeProjectConfig } from "../world/workspaces/project-config.ts";
import type { Project } from "../world/workspaces/projects.ts";

type Unknown = { ok: false; error: ProjectConfigRpcError };

/** Only projects have one, wherever else a client may point. */
async function inProject<Result>({ projects }: World, repoRoot: string, act: (project: Project) => Promise<Result>) {
  const project = projects.all.find(({ root }) => root === repoRoot);
  const unknown: Unknown = { ok: false, error: { code: "project_not_found" } };
  return { repoRoot, ...(project ? await act(project) : unknown) };
}

export const projectConfig: MessageFamily = {
  handlers: {
    read_project_config_request: ({ repoRoot }, { world }) =>
      inProject(world, repoRoot, ({ root, isGit }) => readProjectConfig(root, isGit)),
    write_project_config_request: ({ repoRoot, config, expectedRevision }, { world }) =>
      inProject(world, repoRoot, async ({ id, root, isGit }) => {
        const answer = await writeProjectConfig(root, isGit, config, expectedRevision);
        const open = world.workspaces.inProject(id).filter(({ archivedAt }) => !archivedAt);
        await Promise.all(open.map((workspace) => world.scripts.read(workspace)));
        return answer;
      }),
  },
};

import type { ProjectConfigRpcError } from "../../src/protocol/project-config.ts";
import type { MessageFamily } from "../sessions/message-family.ts";
import type { World } from "../world/world.ts";
import { readProjectConfig, writeProjectConfig } from "../world/workspaces/project-config.ts";

/** Only projects have one, wherever else a client may point. */
function refuseOther({ projects }: World, repoRoot: string): { ok: false; error: ProjectConfigRpcError } | undefined {
  const isProject = projects.all.some(({ root }) => root === repoRoot);
  return isProject ? undefined : { ok: false, error: { code: "project_not_found" } };
}

export const projectConfig: MessageFamily = {
  handlers: {
    read_project_config_request: async ({ repoRoot }, { world }) => ({
      repoRoot,
      ...(refuseOther(world, repoRoot) ?? (await readProjectConfig(repoRoot))),
    }),
    write_project_config_request: async ({ repoRoot, config, expectedRevision }, { world }) => ({
      repoRoot,
      ...(refuseOther(world, repoRoot) ?? (await writeProjectConfig(repoRoot, config, expectedRevision))),
    }),
  },
};

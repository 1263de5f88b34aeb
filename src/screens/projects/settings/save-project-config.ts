import { queryClient } from "@/base/query-client";
import type { PayloadOf } from "@/client/message-types";
import type { RuvakConfigRaw, RuvakConfigRevision } from "@/protocol/project-config";
import { projectConfigQueryKey } from "@/replica/server-data/query-keys";
import { requireClient } from "@/session/require-client";

export type ProjectConfigAnswer = PayloadOf<"read_project_config_response">;

interface Change {
  serverId: string;
  repoRoot: string;
  config: RuvakConfigRaw;
  expectedRevision: RuvakConfigRevision | null;
}

/** Writes the whole file, unless it was changed elsewhere meanwhile. What the host made of it is shown at once. */
export async function saveProjectConfig({ serverId, ...change }: Change) {
  const queryKey = projectConfigQueryKey(serverId, change.repoRoot);
  const answer = await requireClient(serverId).writeProjectConfig(change);
  if (!answer.ok) return answer;
  // What was read before the write would bring the old file back.
  await queryClient.cancelQueries({ queryKey });
  queryClient.setQueryData<ProjectConfigAnswer>(queryKey, { ...answer, requestId: "local-cache" });
  return answer;
}

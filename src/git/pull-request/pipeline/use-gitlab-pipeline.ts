import { useHostQuery } from "@/host-runtime/use-host-query";
import { i18n } from "@/i18n/i18n";
import { isPipelineActiveStatus } from "@/protocol/forge-statuses";
import type { CheckPipeline } from "@/protocol/pull-request-messages";
import { prPanePipelineQueryKey } from "@/replica/server-data/query-keys";
import { requireClient } from "@/session/require-client";

interface AskedPipeline {
  serverId: string;
  cwd: string;
  pipelineId: number;
  changeRequestNumber: number;
  enabled: boolean;
  /** Its jobs are still at work, so it is looked at again and again. */
  live: boolean;
}

const LOOK_AGAIN_MS = 15_000;
const DAY_MS = 86_400_000;

/** The merge request may tell of the end before the jobs have been looked at for the last time. */
const isAtWork = (pipeline: CheckPipeline | null | undefined) =>
  pipeline ? isPipelineActiveStatus(pipeline.rawStatus ?? pipeline.status) : false;

/** The stages and jobs of a merge request's pipeline. */
export function useGitLabPipeline({ serverId, enabled, live, ...asked }: AskedPipeline) {
  const { cwd, pipelineId, changeRequestNumber } = asked;
  return useHostQuery(serverId, {
    queryKey: prPanePipelineQueryKey({ serverId, ...asked }),
    queryFn: async (): Promise<CheckPipeline | null> => {
      // The host takes the pipeline's number where other forges have a check's.
      const client = requireClient(serverId);
      const answer = await client.checkoutForgeGetCheckDetails({ cwd, checkRunId: pipelineId, changeRequestNumber });
      if (answer.success) return answer.details?.pipeline ?? null;
      throw new Error(answer.error?.message || i18n.t("workspace.git.pr.empty.pipelineJobsLoadFailed"));
    },
    enabled: enabled && cwd !== "",
    dataShape: "list",
    staleTimeMs: live ? 0 : DAY_MS,
    refetchInterval: ({ state }) => (live || isAtWork(state.data)) && LOOK_AGAIN_MS,
  });
}

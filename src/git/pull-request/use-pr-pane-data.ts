import { useTranslation } from "react-i18next";
import { toErrorMessage } from "@/base/error-message";
import { DaemonRpcError } from "@/client/errors";
import { useCheckoutPrStatusQuery } from "@/host-runtime/checkout/use-checkout-pr-status";
import type { AskedCheckout } from "@/host-runtime/checkout/use-checkout-status";
import { useHostQuery } from "@/host-runtime/use-host-query";
import type { ForgeId } from "@/protocol/forge";
import { prPaneTimelineQueryKey } from "@/replica/server-data/query-keys";
import { requireClient } from "@/session/require-client";
import { getForgePresentation } from "../forge/forge-presentation";
import { mapPrPaneData, type PrPaneData } from "./pull-request";
import { readTimeline, type PrTimeline } from "./timeline";

/** Why nothing can be said of a pull request's activity. */
export interface ActivityGap {
  /** What the forge or the host said, if anything. */
  reason: string | null;
  canRetry: boolean;
}

export interface PrPaneState {
  /** Null without a pull request, and until one is known. */
  data: PrPaneData | null;
  forge: ForgeId;
  prNumber: number | null;
  /** The first answer about the pull request or its activity is still to come. */
  isLoading: boolean;
  activityLoading: boolean;
  activityGap: ActivityGap | null;
  error: Error | null;
}

interface TimelineRequest {
  serverId: string;
  cwd: string;
  prNumber: number;
  repoOwner: string;
  repoName: string;
}

/** The pull requests whose activity a host does not know how to tell. It is not asked again until the app ends. */
const unsupportedTimelines = new Set<string>();

const isUnsupported = (error: unknown) =>
  error instanceof DaemonRpcError &&
  error.code === "unknown_schema" &&
  error.requestType === "pull_request_timeline_request";

/** Null where the host is too old to tell. */
async function fetchTimeline({ serverId, ...request }: TimelineRequest): Promise<PrTimeline | null> {
  const key = JSON.stringify([serverId, request.cwd, request.prNumber]);
  if (unsupportedTimelines.has(key)) return null;
  try {
    return readTimeline(await requireClient(serverId).pullRequestTimeline(request));
  } catch (error) {
    if (!isUnsupported(error)) throw error;
    unsupportedTimelines.add(key);
    return null;
  }
}

interface Asked extends AskedCheckout {
  /** False: only whether there is a pull request, and which. */
  timelineEnabled?: boolean;
}

/** The pull request of a checkout's branch, and what was said of it. All places that show it share the questions. */
export function usePrPaneData({ serverId, cwd, enabled = true, timelineEnabled = enabled }: Asked): PrPaneState {
  const { status, forge, githubFeaturesEnabled, payloadError, ...asked } = useCheckoutPrStatusQuery({
    serverId,
    cwd,
    enabled,
  });
  const { t } = useTranslation();
  const { brandLabel: brand } = getForgePresentation(forge);
  const { number: prNumber = null, repoOwner, repoName } = status ?? {};
  const canAsk = githubFeaturesEnabled && cwd !== "" && prNumber !== null && Boolean(repoOwner && repoName);
  const timeline = useHostQuery(serverId, {
    isPushed: true,
    queryKey: prPaneTimelineQueryKey({ serverId, cwd, prNumber }),
    queryFn: () =>
      fetchTimeline({ serverId, cwd, prNumber: prNumber!, repoOwner: repoOwner ?? "", repoName: repoName ?? "" }),
    enabled: timelineEnabled && canAsk,
  });
  const activityLoading = timelineEnabled && timeline.isLoading;
  const isActivityKnown = Boolean(timeline.data && !timeline.data.error);
  const gap = githubFeaturesEnabled
    ? findActivityGap(timeline.data, timeline.error)
    : { reason: t("workspace.git.forgeSetup.generic", { brand }), canRetry: true };
  return {
    data: timelineEnabled ? mapPrPaneData(status, timeline.data, forge) : null,
    forge,
    prNumber,
    isLoading: asked.isLoading || activityLoading,
    activityLoading,
    activityGap: isActivityKnown || activityLoading ? null : gap,
    error: payloadError ? new Error(payloadError.message) : asked.error,
  };
}

function findActivityGap(timeline: PrTimeline | null | undefined, error: Error | null): ActivityGap {
  const reason = timeline?.error?.message || (error && toErrorMessage(error));
  return { reason: reason || null, canRetry: Boolean(error ?? timeline) };
}

import { useMemo } from "react";
import { useTranslation } from "react-i18next";
import { selectOldestHeld } from "@/session/session-selectors";
import { useSessionStore } from "@/session/use-session-store";
import type { ToastApi } from "@/ui/overlays/toast-host";
import { useStableEvent } from "@/ui/use-stable-event";
import { loadOlderAgentHistory } from "./load-older-agent-history";

/** How a conversation gets what is older than its oldest row. */
export interface OlderHistoryPagination {
  hasOlder: boolean;
  isLoadingOlder: boolean;
  /** Changes whenever older entries have come; null while it can't be told. */
  progressKey: string | null;
  /** Gives false where there was nothing to ask for, and never fails. */
  loadOlder: () => Promise<boolean>;
}

interface Owner {
  serverId: string;
  agentId: string;
  toast: ToastApi | undefined;
}

export function useLoadOlderAgentHistory({ serverId, agentId, toast }: Owner): OlderHistoryPagination {
  const { t } = useTranslation();
  const progressKey = useSessionStore(({ sessions }) => {
    const oldest = selectOldestHeld(sessions.get(serverId), agentId);
    return oldest && `${oldest.epoch}:${oldest.seq}`;
  });
  const hasOlder = useSessionStore(
    ({ sessions }) => selectOldestHeld(sessions.get(serverId), agentId)?.hasOlder === true,
  );
  const isLoadingOlder = useSessionStore(
    ({ sessions }) => sessions.get(serverId)?.agentTimelineOlderFetchInFlight.get(agentId) === true,
  );
  const loadOlder = useStableEvent(() =>
    loadOlderAgentHistory({
      serverId,
      agentId,
      onFailure: () => toast?.show(t("loadOlderHistory.failed"), { variant: "error" }),
    }),
  );
  return useMemo(
    () => ({ hasOlder, isLoadingOlder, progressKey, loadOlder }),
    [hasOlder, isLoadingOlder, progressKey, loadOlder],
  );
}

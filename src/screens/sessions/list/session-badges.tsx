/*
 * Marks a session as archived, as waiting for permissions, as both or as neither, from the row's
 * own data.
 */
import { useTranslation } from "react-i18next";
import { StatusBadge } from "@/ui/controls/status-badge";
import { Archive } from "@/ui/icons";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import type { AgentHistoryRow } from "../history/agent-history";

/** What stands behind the name of a session. */
export function SessionRowBadges({ agent }: { agent: AgentHistoryRow }) {
  const { t } = useTranslation();
  const { archivedAt, pendingPermissionCount: count } = agent;
  // The count is compared with zero because a bare 0 would be rendered as text, while false
  // renders nothing.
  return (
    <>
      {archivedAt && (
        <StatusBadge
          label={t("agentList.badges.archived")}
          leading={<ThemedIcon icon={Archive} size={12} color={foregroundMuted} />}
        />
      )}
      {count > 0 && <StatusBadge label={t("agentList.badges.pending", { count })} variant="warning" />}
    </>
  );
}

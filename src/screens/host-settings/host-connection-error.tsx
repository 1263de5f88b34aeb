import { useTranslation } from "react-i18next";
import { useHostRuntimeSnapshot } from "@/host-runtime/use-host-runtime";
import { Alert } from "@/ui/controls/alert";

/** Why a host can't be reached. Nothing while there is no reason. */
export function HostConnectionError({ serverId }: { serverId: string }) {
  const { t } = useTranslation();
  const snapshot = useHostRuntimeSnapshot(serverId);
  const reason = snapshot?.lastError?.trim();
  if (!reason) return null;
  return (
    <Alert
      size="sm"
      variant="error"
      title={reason}
      description={snapshot?.authFailureReason ? t("settings.host.password.guidance") : undefined}
    />
  );
}

import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { i18n } from "@/i18n/i18n";
import { sendOsNotification } from "@/navigation/send-os-notification";
import { desktopPermissions, type DesktopPermissionKind, type DesktopPermissionSnapshot } from "./desktop-permissions";

export type TestNotificationState = { status: "idle" | "sending" | "success" } | { status: "error"; message: string };

const queryKey = ["desktop", "permissions"];

/** What the system lets the desktop app do, read each time that a section shows it. */
export function useDesktopPermissions() {
  const queryClient = useQueryClient();
  const { data, isFetching, refetch } = useQuery({
    queryKey,
    queryFn: () => desktopPermissions.getDesktopPermissionSnapshot(),
    // No event tells of a change, so an earlier answer is not kept.
    gcTime: 0,
  });
  const [requestingPermission, setRequesting] = useState<DesktopPermissionKind | null>(null);
  const [testNotificationState, setTestState] = useState<TestNotificationState>({ status: "idle" });

  async function requestPermission(kind: DesktopPermissionKind) {
    setRequesting(kind);
    const status = await desktopPermissions.requestDesktopPermission({ kind });
    const { data: fresh } = await refetch();
    // Without an answer it counts as not asked. Then only the request knows what was in the way.
    if (fresh?.[kind].state === "prompt")
      queryClient.setQueryData<DesktopPermissionSnapshot>(queryKey, { ...fresh, [kind]: status });
    setRequesting(null);
  }

  async function sendTestNotification() {
    const { t } = i18n;
    setTestState({ status: "sending" });
    try {
      const isDelivered = await sendOsNotification({
        title: t("desktop.permissions.testNotification.title"),
        body: t("desktop.permissions.testNotification.body"),
      });
      const message = t("desktop.permissions.testNotification.notDelivered");
      setTestState(isDelivered ? { status: "success" } : { status: "error", message });
    } catch {
      setTestState({ status: "error", message: t("desktop.permissions.testNotification.failed") });
    }
  }

  return {
    snapshot: data ?? null,
    isRefreshing: isFetching,
    requestingPermission,
    testNotificationState,
    refreshPermissions: () => void refetch(),
    requestPermission,
    sendTestNotification,
  };
}

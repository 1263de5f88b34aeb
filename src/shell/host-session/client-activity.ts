import type { DaemonClient } from "@/client/daemon-client";
import { isWeb } from "@/device/is-web";
import { watchUserActivity } from "@/device/user-activity";

const REPORT_INTERVAL_MS = 15_000;

/**
 * Tells the host what the person looks at and when they last did something, so that it notifies them where they are.
 * Goes on while the app is visible. Gives back what ends it.
 */
export function reportClientActivity({
  client,
  ...present
}: {
  client: DaemonClient;
  focusedAgentId: string | null;
  focusedTerminalId: string | null;
  appVisible: boolean;
}): () => void {
  const activity = watchUserActivity();
  const report = () => {
    if (!client.isConnected) return;
    const lastActivityAt = activity.getLast().toISOString();
    client.sendHeartbeat({ deviceType: isWeb ? "web" : "mobile", ...present, lastActivityAt });
  };
  const stopWaiting = client.subscribeConnectionStatus(report);
  const timer = present.appVisible ? setInterval(report, REPORT_INTERVAL_MS) : undefined;
  return () => {
    activity.stop();
    stopWaiting();
    clearInterval(timer);
  };
}

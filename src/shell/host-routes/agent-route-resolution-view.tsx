/*
 * Turns the outcome of resolving an agent's address into a centred message with fitting buttons.
 * The switch on `resolution.kind` picks texts and buttons, and `Message` lays them out. No state
 * is held and nothing is fetched here: presses go to the callbacks of the parent, whose next
 * resolution changes what is shown.
 */
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { formatConnectionStatus } from "@/host-runtime/connection-status-label";
import { LoadingSpinner } from "@/ui/controls/activity-indicator";
import { Button } from "@/ui/controls/button";
import { ArrowLeftToLine, RotateCw, Settings } from "@/ui/icons";
import type { AgentRouteResolution } from "./agent-route-resolution";

interface Props {
  resolution: AgentRouteResolution;
  hostName: string;
  /**
   * Shown while waiting for the host. A failed lookup brings its own text inside `resolution`.
   */
  lastHostError: string | null;
  onRetry: () => void;
  onManageHost: () => void;
  onBack: () => void;
}

/** Says what the agent's address still waits for. Shows nothing once it leads on. */
export function AgentRouteResolutionView({ resolution, hostName, lastHostError, ...actions }: Props) {
  const { t } = useTranslation();
  // Both elements are built before the switch because cases share them: a failed lookup offers
  // both, a missing agent just the way back, and an unreachable host just the retry.
  const retry = (
    <Button variant="default" size="sm" leftIcon={RotateCw} onPress={actions.onRetry}>
      {t("common.actions.retry")}
    </Button>
  );
  const back = (
    <Button variant="outline" size="sm" leftIcon={ArrowLeftToLine} onPress={actions.onBack}>
      {t("common.actions.back")}
    </Button>
  );
  switch (resolution.kind) {
    case "fetchingAgent":
      return (
        <Message
          testID="agent-route-fetching"
          isBusy
          title={t("agentPanel.unavailable.preparingSession", { serverLabel: hostName })}
          description={t("agentPanel.unavailable.showSoon")}
        />
      );
    // No retry here, because the host has already answered that it has no home for this agent.
    case "notFound":
      return (
        <Message testID="agent-not-found" title={t("agentPanel.states.notFound")}>
          {back}
        </Message>
      );
    case "lookupError":
      return (
        <Message testID="agent-route-lookup-error" title={t("agentPanel.states.failedToLoad")} error={resolution.error}>
          {retry}
          {back}
        </Message>
      );
    case "waitingForHost": {
      const { connectionStatus } = resolution;
      // A connection attempt is under way, so there is a spinner and no button. The last error
      // stays visible beside it, which tells why an earlier attempt failed.
      if (connectionStatus === "connecting") {
        return (
          <Message
            testID="agent-route-waiting-for-host"
            isBusy
            title={t("agentPanel.unavailable.connecting", { serverLabel: hostName })}
            description={t("agentPanel.unavailable.showWhenOnline")}
            error={lastHostError}
          />
        );
      }
      // Any other status ends up here with the same test id as above. For a host named Studio,
      // "offline" gives the title "Studio is offline"; the remaining statuses say that it cannot
      // be reached, and the description names the status.
      return (
        <Message
          testID="agent-route-waiting-for-host"
          title={
            connectionStatus === "offline"
              ? t("workspace.route.hostOffline", { hostName })
              : t("workspace.route.cannotReachHost", { hostName })
          }
          description={t("workspace.route.hostStatus", { status: formatConnectionStatus(connectionStatus) })}
          error={lastHostError}
        >
          {retry}
          <Button variant="outline" size="sm" leftIcon={Settings} onPress={actions.onManageHost}>
            {t("workspace.route.manageHost")}
          </Button>
        </Message>
      );
    }
    // "resolved" and "invalid" arrive here. The route component navigates on both, so a message
    // would just flash up before the next screen.
    default:
      return null;
  }
}

interface MessageProps {
  testID: string;
  title: string;
  description?: string;
  /**
   * Null is accepted as well as undefined, so that a host without a last error can be passed
   * straight through.
   */
  error?: string | null;
  isBusy?: boolean;
  children?: ReactNode;
}

function Message({ testID, title, description, error, isBusy = false, children }: MessageProps) {
  return (
    <View style={styles.screen} testID={testID}>
      {isBusy && <LoadingSpinner size="small" />}
      <Text style={styles.title}>{title}</Text>
      {description && <Text style={styles.description}>{description}</Text>}
      {error && <Text style={styles.error}>{error}</Text>}
      {children && <View style={styles.actions}>{children}</View>}
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => {
  // `as const` keeps "center" a literal, as the style type needs; a plain object would widen it to
  // `string`.
  const centered = { maxWidth: 520, textAlign: "center" as const, ...text.body };
  return {
    screen: {
      flex: 1,
      alignItems: "center",
      justifyContent: "center",
      gap: spacing[3],
      padding: spacing[6],
      backgroundColor: colors.surface0,
    },
    title: { ...centered, color: colors.foreground, ...text.heading },
    description: { ...centered, color: colors.foregroundMuted },
    error: { ...centered, color: colors.statusDanger },
    actions: { flexDirection: "row", gap: spacing[2], marginTop: spacing[2] },
  };
});

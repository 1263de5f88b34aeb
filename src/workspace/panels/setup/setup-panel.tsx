/*
 * Shows how a workspace's setup goes and registers that view as the "setup" panel. SetupPanel asks
 * the store to make sure the status is known, and the snapshot comes back through
 * useKnownWorkspaceSetup, so a change in the store draws the body again. SetupBody then chooses
 * between the blocked notice, a spinner, an empty message and the command rows. Which rows are
 * open is worked out on each render from the commands and the person's toggles. The tab's
 * descriptor reads the same setup through its own hook call and not through the panel.
 */
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useHostRuntimeClient } from "@/host-runtime/use-host-runtime";
import { usePaneContext, usePaneTarget } from "@/panels/panes/pane-context";
import { definePanel } from "@/panels/registry/panel-registry";
import type { WorkspacePlace } from "@/session/workspace-identity";
import { workspaceSetupStore, type KnownWorkspaceSetup } from "@/session/workspace-setup/setup-store";
import { useKnownWorkspaceSetup } from "@/session/workspace-setup/use-setup-store";
import { LoadingSpinner } from "@/ui/controls/activity-indicator";
import { CircleAlert, CircleCheck, SquareTerminal } from "@/ui/icons";
import { ScrollView } from "@/ui/scroll-view";
import { useFollowedEnd } from "@/ui/use-followed-end";
import { BlockedSetupNotice } from "./blocked-setup-notice";
import { buildCommandRowState, nothingToggled, resolveAutoExpandIndex, toggleCommand } from "./command-rows";
import { SetupCommandRow, SetupError, SetupLog } from "./setup-command-row";

/** How a new workspace is made ready for work. */
function SetupPanel() {
  const { t } = useTranslation();
  const { serverId } = usePaneContext();
  const { workspaceId } = usePaneTarget("setup");
  const setup = useKnownWorkspaceSetup({ serverId, workspaceId });
  const client = useHostRuntimeClient(serverId);
  // Asks again when the client appears or is replaced, or when the pane points at another
  // workspace. Without a client nothing is asked, and the panel shows what the store already
  // holds.
  useEffect(() => {
    if (client) void workspaceSetupStore.getState().ensureSetupStatus({ serverId, workspaceId, client });
  }, [client, serverId, workspaceId]);
  return (
    <ScrollView
      {...useFollowedEnd(setup?.status === "running")}
      contentContainerStyle={styles.page}
      testID="workspace-setup-panel"
    >
      <Text role="status" style={styles.spoken} testID="workspace-setup-status">
        {t(`workspace.setup.status.${setup?.status ?? "waiting"}`)}
      </Text>
      <SetupBody setup={setup} serverId={serverId} workspaceId={workspaceId} />
    </ScrollView>
  );
}

function SetupBody({ setup, ...place }: WorkspacePlace & { setup: KnownWorkspaceSetup | undefined }) {
  const { t } = useTranslation();
  // Stands above the early returns because hooks must run in the same order on every render.
  const [toggled, setToggled] = useState(nothingToggled);
  // The notice needs the repository's name, so a blocked status without a source falls through to
  // the checks below.
  if (setup?.status === "blocked" && setup.blockedSource)
    return <BlockedSetupNotice {...place} source={setup.blockedSource} />;
  // The defaults let the checks below read commands and log before there is a snapshot.
  const { commands = [], log = "" } = setup?.detail ?? {};
  // A running setup counts as waiting until its first command arrives, even if it already has some
  // log text.
  if (!setup || (setup.status === "running" && commands.length === 0)) {
    return (
      <View style={styles.empty}>
        <LoadingSpinner size="large" />
        <Text style={styles.muted}>{t("workspace.setup.waiting")}</Text>
      </View>
    );
  }
  const hasLog = log.trim() !== "";
  // Only a completed setup gets this message. A failed one without commands goes on, so that its
  // log and error are still shown.
  if (setup.status === "completed" && commands.length === 0 && !hasLog) {
    return (
      <View style={styles.empty}>
        <Text style={styles.muted}>{t("workspace.setup.empty.noCommands")}</Text>
      </View>
    );
  }
  // With command 1 completed and command 2 running this is 2, and it stays 2 when both have
  // completed, because the last one is then taken. Without commands it is undefined.
  const autoExpandIndex = resolveAutoExpandIndex(commands);
  const { error } = setup;
  return (
    <>
      {commands.map((command) => {
        const { index } = command;
        // Each row is handed the setup's error, but the builder keeps it for failed commands only.
        // The SetupError after the list shows it when no command has failed, so it doesn't appear
        // twice.
        const state = buildCommandRowState({
          command,
          error,
          isAutoExpanded: index === autoExpandIndex,
          toggled,
        });
        // The updater form works on the newest toggles even when presses come quickly. The key
        // joins number and text, so another command under the same number gets a fresh row.
        return (
          <SetupCommandRow
            key={`${index}:${command.command}`}
            command={command}
            state={state}
            onToggle={() => setToggled((before) => toggleCommand(before, index, state.isAutoExpanded))}
          />
        );
      })}
      {commands.length === 0 && hasLog && <SetupLog text={log} isGrowing={setup.status === "running"} />}
      {error && !commands.some(({ status }) => status === "failed") && <SetupError text={error} />}
    </>
  );
}

const looks = {
  completed: { text: "workspace.setup.descriptor.completed", icon: CircleCheck },
  failed: { text: "workspace.setup.descriptor.failed", icon: CircleAlert },
  blocked: { text: "workspace.setup.descriptor.blocked", icon: CircleAlert },
  running: { text: "workspace.setup.descriptor.workspace", icon: SquareTerminal },
} as const;

export const setupPanelRegistration = definePanel("setup", {
  component: SetupPanel,
  useDescriptor({ workspaceId }, { serverId }) {
    const { t } = useTranslation();
    const status = useKnownWorkspaceSetup({ serverId, workspaceId })?.status;
    // An unknown setup borrows the look of a running one, but statusBucket below reads the status
    // itself, so the tab is not counted as running.
    const { text, icon } = looks[status ?? "running"];
    return {
      label: t("workspace.setup.descriptor.label"),
      subtitle: t(text),
      tooltip: t(text),
      titleState: "ready",
      icon,
      statusBucket: status === "running" ? "running" : null,
    };
  },
});

/**
 * The spoken style keeps the status text in the tree for screen readers, one pixel in size and
 * fully transparent. Both page and empty grow, so that a lone message sits in the middle of the
 * panel.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  page: { flexGrow: 1, gap: spacing[2], padding: spacing[4] },
  spoken: { position: "absolute", width: 1, height: 1, opacity: 0 },
  empty: { flex: 1, alignItems: "center", justifyContent: "center", gap: spacing[3] },
  muted: { color: colors.foregroundMuted, textAlign: "center", ...text.body },
}));

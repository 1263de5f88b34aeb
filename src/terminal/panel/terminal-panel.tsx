import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { usePaneContext, usePaneFocus, usePaneTarget } from "@/panels/panes/pane-context";
import { useTakesKeyboard } from "@/panels/panes/use-takes-keyboard";
import { getPanelStore } from "@/panels/panel-state/panel-store";
import { definePanel } from "@/panels/registry/panel-registry";
import { deriveTerminalActivityStatusBucket } from "@/protocol/terminal-records";
import { useReplicaQuery } from "@/replica/server-data/use-server-data";
import { workspaceTerminalsQuery } from "@/replica/terminals/workspace-terminals-query";
import { useWorkspaceDirectory, useWorkspaceFields } from "@/replica/workspace/use-workspaces";
import { SquareTerminal } from "@/ui/icons";
import { latePage } from "@/ui/late-page";

const TerminalPane = latePage(async () => (await import("../pane/terminal-pane")).TerminalPane);

function TerminalPanel() {
  const { serverId, workspaceId, host, openFileInWorkspace } = usePaneContext();
  const { terminalId } = usePaneTarget("terminal");
  const { isWorkspaceFocused, isPaneFocused } = usePaneFocus();
  const takesKeyboard = useTakesKeyboard();
  const workspace = useWorkspaceFields(serverId, workspaceId, ({ workspaceDirectory, projectKind }) => ({
    cwd: workspaceDirectory || null,
    isGit: projectKind === "git",
  }));
  const { cwd = null, isGit = false } = workspace ?? {};
  if (cwd === null) {
    return (
      <View style={styles.missing}>
        <Text style={styles.text}>Workspace directory not found.</Text>
      </View>
    );
  }
  return (
    <TerminalPane
      key={`${serverId}:${cwd}:${terminalId}`}
      serverId={serverId}
      cwd={cwd}
      terminalId={terminalId}
      isWorkspaceFocused={isWorkspaceFocused}
      isPaneFocused={isPaneFocused}
      takesKeyboard={takesKeyboard}
      isInExplorer={host === "explorer"}
      onOpenWorkspaceFile={openFileInWorkspace}
      onOpenFileExplorer={() => getPanelStore().getState().openCompactFileExplorer({ serverId, cwd, isGit })}
    />
  );
}

export const terminalPanelRegistration = definePanel("terminal", {
  component: TerminalPanel,
  presentation: {
    label: (t) => t("workspace.tabs.fallback.terminal"),
    subtitle: (t) => t("workspace.tabs.fallback.terminal"),
    tooltip: (t) => t("workspace.tabs.fallback.terminal"),
    icon: SquareTerminal,
  },
  useDescriptor({ terminalId }, { serverId, workspaceId }) {
    const { t } = useTranslation();
    const workspaceDirectory = useWorkspaceDirectory(serverId, workspaceId);
    const query = useReplicaQuery(
      workspaceTerminalsQuery({ serverId, workspaceId, workspaceDirectory, enabled: true }),
    );
    const terminal = query.data?.terminals.find(({ id }) => id === terminalId);
    const fallback = t("workspace.tabs.fallback.terminal");
    const label = (terminal?.title ?? terminal?.name)?.trim() || fallback;
    return {
      label,
      subtitle: fallback,
      tooltip: label,
      // A terminal has a name also while its host is away.
      titleState: "ready",
      icon: SquareTerminal,
      statusBucket: deriveTerminalActivityStatusBucket(terminal?.activity),
    };
  },
});

const styles = StyleSheet.create((theme) => ({
  missing: { flex: 1, alignItems: "center", justifyContent: "center", padding: theme.spacing[4] },
  text: { ...theme.text.body, color: theme.colors.foregroundMuted },
}));

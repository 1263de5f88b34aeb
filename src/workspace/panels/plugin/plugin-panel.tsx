import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useHostRuntimeClient } from "@/host-runtime/use-host-runtime";
import { usePaneContext, usePaneTarget } from "@/panels/panes/pane-context";
import { definePanel } from "@/panels/registry/panel-registry";
import { usePluginHostNavigation } from "@/plugins/boundaries/plugin-host-navigation";
import { usePluginProps } from "@/plugins/boundaries/plugin-props";
import { PluginRuntimeBoundary } from "@/plugins/boundaries/plugin-runtime-boundary";
import { SurfaceErrorBoundary } from "@/plugins/boundaries/surface-error-boundary";
import { resolvePluginIcon } from "@/plugins/icons/plugin-icon";
import type { PluginWorkspacePanel } from "@/plugins/records/contributions";
import { useInstalledPlugin } from "@/plugins/registry/use-installed-plugins";
import { useWorkspaceExists } from "@/replica/workspace/use-workspaces";
import { findAgent } from "@/session/session-selectors";
import { useSessionStore } from "@/session/use-session-store";
import { normalizeWorkspaceOpaqueId } from "@/session/workspace-identity";
import type { WorkspaceTabTarget } from "@/session/workspace-tabs/workspace-tab-target";
import { CircleAlert } from "@/ui/icons";

type PluginTarget = Extract<WorkspaceTabTarget, { kind: "plugin" }>;

const unavailable = "This plugin panel is unavailable";

/** A tab of a plugin that is not there keeps its place, since the plugin may come back. */
function PluginPanelUnavailable({ message = `${unavailable}.` }: { message?: string }) {
  return (
    <View style={styles.panel}>
      <Text style={styles.text}>{message}</Text>
    </View>
  );
}

function usePluginPanel(serverId: string, { pluginId, panelId, context }: PluginTarget) {
  const plugin = useInstalledPlugin(serverId, pluginId);
  const panel = plugin?.workspacePanels.find((each) => each.id === panelId && each.context === context);
  return { plugin, panel };
}

function useBelongsHere(serverId: string, workspaceId: string, target: PluginTarget): boolean {
  const agentId = target.context === "agent" ? target.agentId : undefined;
  return useSessionStore(({ sessions }) => {
    if (agentId === undefined) return true;
    const agent = findAgent(sessions.get(serverId), agentId);
    const id = normalizeWorkspaceOpaqueId(agent?.workspaceId);
    return id !== null && id === normalizeWorkspaceOpaqueId(workspaceId);
  });
}

function PluginPanel() {
  const { serverId, workspaceId } = usePaneContext();
  const target = usePaneTarget("plugin");
  const { plugin, panel } = usePluginPanel(serverId, target);
  const client = useHostRuntimeClient(serverId);
  const isWorkspaceThere = useWorkspaceExists(serverId, workspaceId);
  const isHere = useBelongsHere(serverId, workspaceId, target);
  if (!plugin || !panel || !isWorkspaceThere) return <PluginPanelUnavailable />;
  if (!client) return <PluginPanelUnavailable message="Plugin host is offline." />;
  if (!isHere) return <PluginPanelUnavailable />;
  return (
    <SurfaceErrorBoundary
      key={[serverId, target.pluginId, target.panelId, target.context].join("/")}
      installation={plugin}
      Surface={panel.Component}
    >
      <PluginRuntimeBoundary plugin={plugin} client={client}>
        <PanelContent panel={panel} target={target} />
      </PluginRuntimeBoundary>
    </SurfaceErrorBoundary>
  );
}

function PanelContent({ panel: { Component }, target }: { panel: PluginWorkspacePanel; target: PluginTarget }) {
  const { serverId, workspaceId } = usePaneContext();
  const props = usePluginProps(serverId);
  const navigation = usePluginHostNavigation(serverId);
  const about =
    target.context === "agent" ? { context: target.context, agentId: target.agentId } : { context: target.context };
  return <Component {...props} {...about} navigation={navigation} workspaceId={workspaceId} />;
}

export const pluginPanelRegistration = definePanel("plugin", {
  component: PluginPanel,
  useDescriptor(target, { serverId }) {
    const { panel } = usePluginPanel(serverId, target);
    const looks = panel
      ? { label: panel.title, tooltip: panel.title, icon: resolvePluginIcon(panel.icon) }
      : { label: "Plugin unavailable", tooltip: unavailable, icon: CircleAlert };
    return { ...looks, subtitle: target.pluginId, titleState: "ready", statusBucket: null };
  },
});

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  panel: {
    flex: 1,
    alignItems: "center",
    justifyContent: "center",
    padding: spacing[4],
    backgroundColor: colors.surface0,
  },
  text: { color: colors.foregroundMuted, ...text.body },
}));

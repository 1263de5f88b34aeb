/*
 * Turns an address made of a host, a plugin and one contribution into a surface component, and
 * draws it under a header with a host switcher and a close button. The address strings are
 * narrowed to an identity first, and that is looked up in the plugin's lists. The surface is
 * mounted only when the plugin, the surface and a client for the host are all there; otherwise a
 * line of text takes its place. The plugin's component runs inside an error boundary and gets
 * props and navigation made for the plugin's own host.
 */
import { router } from "expo-router";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { HeaderToggleButton, headerIconSlotStyle } from "@/chrome/header/header-toggle-button";
import { ScreenHeader } from "@/chrome/header/screen-header";
import { ScreenTitle } from "@/chrome/header/screen-title";
import { SidebarMenuToggle } from "@/chrome/header/sidebar-menu-toggle";
import type { DaemonClient } from "@/client/daemon-client";
import { useHostRuntimeClient } from "@/host-runtime/use-host-runtime";
import { buildHostRootRoute } from "@/navigation/host-routes";
import type { PluginContributionIdentity } from "@/navigation/plugin-routes";
import { usePluginHostNavigation } from "@/plugins/boundaries/plugin-host-navigation";
import { usePluginProps } from "@/plugins/boundaries/plugin-props";
import { PluginRuntimeBoundary } from "@/plugins/boundaries/plugin-runtime-boundary";
import { SurfaceErrorBoundary } from "@/plugins/boundaries/surface-error-boundary";
import { resolvePluginIcon } from "@/plugins/icons/plugin-icon";
import { createPluginContributions, type PluginSurface } from "@/plugins/records/contributions";
import type { InstalledPlugin } from "@/plugins/records/installed-plugin";
import { useInstalledPlugin, usePluginInstallations } from "@/plugins/registry/use-installed-plugins";
import { X } from "@/ui/icons";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { PluginHostSwitcher } from "./plugin-host-switcher";
import { getPluginSurfaceContributionServerIds, resolvePluginSurfaceContribution } from "./surface-contribution";

interface Props {
  serverId: string;
  pluginId: string;
  /** As the address has them, so nothing is certain of them. */
  contributionKind: string;
  contributionId: string;
}

/**
 * Made once for the module, so that its lists keep their identity from render to render while no
 * plugin is found.
 */
const nothing = createPluginContributions();

/**
 * Narrows the free string to the two kinds there are. Any other kind, say "panel", gives null,
 * which hides the host switcher and leaves the surface unresolved. The id goes on unchecked;
 * whether something has it shows in the lookup.
 */
function readIdentity(kind: string, id: string): PluginContributionIdentity | null {
  return kind === "sidebar" || kind === "surface" ? { kind, id } : null;
}

/** A page that a plugin of one host brings. */
export function PluginSurfaceScreen({ serverId, pluginId, contributionKind, contributionId }: Props) {
  const plugin = useInstalledPlugin(serverId, pluginId);
  // Feeds just the host switcher. The page itself is drawn from the one plugin found by serverId
  // above.
  const installations = usePluginInstallations(pluginId);
  const client = useHostRuntimeClient(serverId);
  const identity = readIdentity(contributionKind, contributionId);
  // By its lists, which are new when something of them changes. The plugin itself stays the same.
  const { sidebarItems, surfaces } = plugin ?? nothing;
  // A sidebar address can give both values, a surface address gives no item. The title therefore
  // falls back from the item's title to the surface's id and then to the plugin's id.
  const { sidebarItem, surface } = resolvePluginSurfaceContribution({ sidebarItems, surfaces }, identity);
  // Closing falls back to the host's root route when there is no history to go back to. The
  // boundary's key joins all four address parts, so a change in one of them mounts a fresh
  // boundary and surface, and an error caught for the last address does not stay on screen. In the
  // fallback text, a plugin with a surface can only be lacking its client, hence the words about
  // being offline.
  return (
    <View style={styles.screen}>
      <ScreenHeader
        left={
          <>
            <SidebarMenuToggle />
            {sidebarItem && (
              <View style={[headerIconSlotStyle.slot, styles.icon]}>
                <ThemedIcon icon={resolvePluginIcon(sidebarItem.icon)} size={16} color={foregroundMuted} />
              </View>
            )}
            <ScreenTitle>{sidebarItem?.title ?? surface?.id ?? (pluginId || "Plugin")}</ScreenTitle>
          </>
        }
        right={
          <>
            {identity && (
              <PluginHostSwitcher
                serverId={serverId}
                pluginId={pluginId}
                identity={identity}
                serverIds={getPluginSurfaceContributionServerIds(installations, pluginId, identity)}
              />
            )}
            <HeaderToggleButton
              aria-label="Close plugin"
              testID="plugin-surface-close"
              tooltipLabel="Close"
              tooltipSide="bottom"
              onPress={() => (router.canGoBack() ? router.back() : router.replace(buildHostRootRoute(serverId)))}
            >
              <ThemedIcon icon={X} size={18} color={foregroundMuted} />
            </HeaderToggleButton>
          </>
        }
      />
      <View style={styles.body}>
        {plugin && surface && client ? (
          <SurfaceErrorBoundary
            key={[serverId, pluginId, contributionKind, contributionId].join("/")}
            installation={plugin}
            Surface={surface.Component}
          >
            <SurfaceRenderer plugin={plugin} surface={surface} client={client} />
          </SurfaceErrorBoundary>
        ) : (
          <Text style={styles.problem}>
            {plugin && surface ? "Plugin host is offline." : "This plugin surface is unavailable."}
          </Text>
        )}
      </View>
    </View>
  );
}

interface SurfaceRendererProps {
  plugin: InstalledPlugin;
  surface: PluginSurface;
  client: DaemonClient;
}

/**
 * A component of its own, so that its hooks run below SurfaceErrorBoundary and what they throw is
 * caught there. The navigation comes after the spread and so wins over a prop of the same name.
 */
function SurfaceRenderer({ plugin, surface: { Component }, client }: SurfaceRendererProps) {
  const props = usePluginProps(plugin.serverId);
  const navigation = usePluginHostNavigation(plugin.serverId);
  return (
    <PluginRuntimeBoundary plugin={plugin} client={client}>
      <Component {...props} navigation={navigation} />
    </PluginRuntimeBoundary>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  screen: { flex: 1, backgroundColor: colors.surface0 },
  icon: { alignItems: "center", justifyContent: "center" },
  body: { flex: 1, minHeight: 0 },
  problem: { padding: spacing[4], color: colors.statusDanger, ...text.body },
}));

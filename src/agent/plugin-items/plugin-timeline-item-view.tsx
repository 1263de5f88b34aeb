/*
 * Draws one plugin item of a conversation with the component that its plugin registered. The
 * renderer is found by kind and version, its schema then checks the item's data, and the component
 * gets the parsed data inside an error boundary and the plugin's runtime boundary. Without plugin,
 * client, matching renderer or fitting data, a muted line of text stands in its place.
 */
import { useTranslation } from "react-i18next";
import { Text } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useHostRuntimeClient } from "@/host-runtime/use-host-runtime";
import { usePluginProps } from "@/plugins/boundaries/plugin-props";
import { PluginRuntimeBoundary } from "@/plugins/boundaries/plugin-runtime-boundary";
import { SurfaceErrorBoundary } from "@/plugins/boundaries/surface-error-boundary";
import type { PluginTimelineRenderer } from "@/plugins/records/contributions";
import { useInstalledPlugin } from "@/plugins/registry/use-installed-plugins";
import type { PluginItem } from "@/session/timeline/stream-item";

interface Props {
  serverId: string;
  agentId: string;
  item: PluginItem;
}

/** Something in a conversation that only its plugin can draw. A line stands for it while the plugin is not there. */
export function PluginTimelineItemView({ serverId, agentId, item }: Props) {
  const { t } = useTranslation();
  const { pluginId, itemKind: kind, version, data, timestamp } = item;
  const plugin = useInstalledPlugin(serverId, pluginId);
  const client = useHostRuntimeClient(serverId);
  const props = usePluginProps(serverId);
  // Both must match exactly: an item of version 2 is not drawn by a renderer for version 1.
  const renderer = plugin?.timelineRenderers.find((each) => each.kind === kind && each.version === version);
  const parsed = renderer && parseData(renderer, data);
  // This return stands below the hooks, so their order stays the same when a plugin comes or goes.
  if (!plugin || !parsed || !client) return <Text style={styles.text}>{t("message.pluginItemUnavailable")}</Text>;
  const { Component } = renderer;
  return (
    <SurfaceErrorBoundary installation={plugin} resetKey={data} Surface={Component}>
      <PluginRuntimeBoundary plugin={plugin} client={client}>
        <Component
          {...props}
          agentId={agentId}
          timestamp={timestamp}
          item={{ type: "plugin", kind, version, data: parsed.data }}
        />
      </PluginRuntimeBoundary>
    </SurfaceErrorBoundary>
  );
}

/** Nothing when the data is not what the renderer draws. */
function parseData({ schema }: PluginTimelineRenderer, data: unknown): { data: unknown } | undefined {
  try {
    const parsed = schema.safeParse(data);
    // The wrapping result is returned, not its data, so that data parsed to null, 0 or "" still
    // counts as drawable.
    return parsed.success ? parsed : undefined;
  } catch (error) {
    // A schema's own check can throw even in safeParse. It runs in this component's render, above
    // the boundaries drawn here, so they would not catch it.
    console.warn("[Plugins] Timeline renderer schema failed", error);
    return undefined;
  }
}

const styles = StyleSheet.create(({ colors, text }) => ({ text: { color: colors.foregroundMuted, ...text.body } }));

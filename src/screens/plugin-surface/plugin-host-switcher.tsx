/*
 * Shows the current host of a plugin page as a button that opens a picker with the other hosts
 * offering the same contribution. Choosing one remembers it for this contribution and then
 * replaces the route with that host's page.
 */
import { router } from "expo-router";
import { useRef, useState } from "react";
import { Pressable, Text, View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { HostPicker } from "@/chrome/host-picker";
import { nameHost } from "@/host-runtime/hosts/host-names";
import { useHosts } from "@/host-runtime/use-hosts";
import { buildPluginSurfaceRoute, type PluginContributionIdentity } from "@/navigation/plugin-routes";
import { rememberPluginContributionHost } from "@/plugins/registry/preferred-hosts";
import { ChevronDown } from "@/ui/icons";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";

interface Props {
  serverId: string;
  pluginId: string;
  identity: PluginContributionIdentity;
  /** The hosts that offer the same. */
  serverIds: readonly string[];
}

/** Goes to the same page of another host; nothing where there is no other. */
export function PluginHostSwitcher({ serverId, pluginId, identity, serverIds }: Props) {
  const saved = useHosts();
  // Ids without a saved host drop out here, so the count below is of hosts that can really be
  // chosen.
  const hosts = saved.filter((host) => serverIds.includes(host.serverId));
  const [isOpen, setOpen] = useState(false);
  // Tells the picker where to open. The view that holds it sets `collapsable` to false, since
  // native layout may otherwise flatten a plain wrapper away and leave nothing to measure.
  const anchor = useRef<HostInstance>(null);
  // Stands after the hooks, because the number of hosts can change between renders while the order
  // of hooks must not.
  if (hosts.length < 2) return null;
  // Is given all saved hosts, not just the ones offered here.
  const label = nameHost(saved, serverId);

  function choose(chosen: string) {
    // The key joins plugin, kind and id, as in "p1/k1/i1", so each contribution of a plugin
    // remembers its own host.
    rememberPluginContributionHost(`${pluginId}/${identity.kind}/${identity.id}`, chosen);
    // Replaces the page instead of pushing one, so that going back does not lead through each host
    // that was tried.
    router.replace(buildPluginSurfaceRoute(chosen, pluginId, identity));
  }
  return (
    <HostPicker
      hosts={hosts}
      value={serverId}
      onSelect={choose}
      open={isOpen}
      onOpenChange={setOpen}
      anchorRef={anchor}
      title="Choose plugin host"
      desktopPlacement="bottom-start"
    >
      <View ref={anchor} collapsable={false}>
        <Pressable
          role="button"
          aria-label={`Plugin host: ${label}`}
          aria-expanded={isOpen}
          testID="plugin-host-switcher"
          onPress={() => setOpen(true)}
          style={({ pressed }) => [styles.trigger, pressed && styles.pressed]}
        >
          <Text numberOfLines={1} style={styles.label}>
            {label}
          </Text>
          <ThemedIcon icon={ChevronDown} size={14} color={foregroundMuted} />
        </Pressable>
      </View>
    </HostPicker>
  );
}

const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  trigger: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[1],
    maxWidth: 180,
    minHeight: 32,
    paddingHorizontal: spacing[2],
    borderRadius: borderRadius.md,
    _web: { _hover: { backgroundColor: colors.highlight.hovered } },
  },
  pressed: { backgroundColor: colors.highlight.pressed },
  label: { flexShrink: 1, color: colors.foregroundMuted, ...text.body },
}));

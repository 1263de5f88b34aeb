import type { ReactNode } from "react";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { ScreenHeader } from "@/chrome/header/screen-header";
import { ScreenTitle } from "@/chrome/header/screen-title";
import { SidebarMenuToggle } from "@/chrome/header/sidebar-menu-toggle";
import { useHostBadges } from "@/host-runtime/hosts/use-host-badges";
import { HostBadge } from "@/ui/badges/host-badge";
import type { WorkspaceHeaderFields } from "./header-fields";
import { useHeaderRoom, type HeaderRoom } from "./use-header-room";

interface Props {
  serverId: string;
  fields: WorkspaceHeaderFields;
  isCompact: boolean;
  menu: ReactNode;
  renderRight: (room: HeaderRoom) => ReactNode;
}

/** Says which workspace this is. What works on the whole of it stands on the right, and gives way to the name. */
export function WorkspaceHeader({ serverId, fields, isCompact, menu, renderRight }: Props) {
  const { title, subtitle, isSubtitleDistinct } = fields;
  // In a wide window the sidebar names the host.
  const hostBadge = useHostBadges({ enabled: isCompact }).get(serverId);
  const { room, onContentLayout } = useHeaderRoom();
  const hasLabels = room === "plugins" || room === "labels";
  return (
    <ScreenHeader
      left={
        <>
          <SidebarMenuToggle />
          <View style={styles.names}>
            <ScreenTitle style={styles.title} testID="workspace-header-title">
              {title}
            </ScreenTitle>
            <View style={styles.place}>
              {(isCompact || (isSubtitleDistinct && (hasLabels || room === "icons"))) && (
                <Text style={styles.project} numberOfLines={1} testID="workspace-header-subtitle">
                  {subtitle}
                </Text>
              )}
              {hostBadge && (
                <>
                  <Text style={styles.project}>·</Text>
                  <HostBadge {...hostBadge} />
                </>
              )}
            </View>
          </View>
          {menu}
        </>
      }
      right={renderRight(isCompact && room !== "name" ? "menus" : room)}
      {...(hasLabels && { leftStyle: styles.left, rightStyle: styles.right })}
      onContentLayout={onContentLayout}
    />
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  // Of two long names, the workspace's goes before the branch's.
  left: { minWidth: 200 },
  right: { flexShrink: 1, minWidth: 0 },
  names: {
    flexShrink: 1,
    minWidth: 0,
    flexDirection: { xs: "column", md: "row" },
    alignItems: { xs: "flex-start", md: "baseline" },
    columnGap: spacing[2],
  },
  title: { maxWidth: "100%", ...text.bodyStrong },
  // Where both are too long beside each other, the workspace's own name is the last to be cut.
  place: {
    flexShrink: { xs: 1, md: 1000 },
    minWidth: 0,
    maxWidth: "100%",
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[1],
  },
  project: { flexShrink: 1, color: colors.foregroundMuted, ...text.caption },
}));

/*
 * Draws a small round dot in the theme colour that stands for how the host with the given id is
 * connected. The slot variant centres the same dot in a box of the small icon size.
 */
import { View } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import type { HostConnectionStatus } from "@/host-runtime/connection/host-runtime-snapshot";
import { useHostRuntimeConnectionStatus } from "@/host-runtime/use-host-runtime";

/**
 * Holds names of theme colours, not the colours, so the value is taken from the theme in use at
 * each render. A status without an entry is a type error.
 */
const colorNames = {
  online: "statusSuccess",
  connecting: "statusWarning",
  offline: "statusDanger",
  error: "statusDanger",
} as const satisfies Record<HostConnectionStatus, string>;

/** How a host is connected, wherever hosts are listed. */
export function HostStatusDot({ serverId }: { serverId: string }) {
  const { colors } = useUnistyles().theme;
  const color = colors[colorNames[useHostRuntimeConnectionStatus(serverId)]];
  return <View style={[styles.dot, { backgroundColor: color }]} />;
}

/** The dot in an icon's place. */
export function HostStatusDotSlot({ serverId }: { serverId: string }) {
  return (
    <View style={styles.slot}>
      <HostStatusDot serverId={serverId} />
    </View>
  );
}

const styles = StyleSheet.create(({ borderRadius, iconSize }) => ({
  dot: { width: 8, height: 8, borderRadius: borderRadius.full },
  slot: { width: iconSize.sm, height: iconSize.sm, alignItems: "center", justifyContent: "center" },
}));

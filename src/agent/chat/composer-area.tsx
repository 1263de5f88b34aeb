import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { HostAbsenceNotice } from "@/chrome/host-absence/host-absence-notice";
import { useHostRuntimeConnectionStatus } from "@/host-runtime/use-host-runtime";
import { COMPACT_FORM_FACTOR_WIDTH } from "@/ui/layout";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { useContainerWidthBelow } from "@/ui/use-container-width-below";
import { streamColumn } from "../stream/layout/stream-column";

interface Props {
  serverId: string;
  /**
   * Something else on screen says that the host is being connected to. Then no notice is shown here while that lasts.
   */
  isConnectingTold?: boolean;
  /** False where nobody can write. */
  hasField?: boolean;
  /** The composer goes by the room that it has: a pane may be narrow in a wide window. */
  children: (layout: { isCompactLayout: boolean }) => ReactNode;
}

/** Where the composer of a conversation stands. */
export function ComposerArea({ serverId, isConnectingTold = false, hasField = true, children }: Props) {
  const { t } = useTranslation();
  const isConnecting = useHostRuntimeConnectionStatus(serverId) === "connecting";
  const { onLayout, isBelow } = useContainerWidthBelow(COMPACT_FORM_FACTOR_WIDTH, {
    initialIsBelow: useIsCompactFormFactor(),
  });
  return (
    <View onLayout={onLayout} style={styles.area}>
      <View style={styles.column}>
        {!(isConnecting && isConnectingTold) && (
          <HostAbsenceNotice serverId={serverId} {...(hasField && { hint: t("hostAbsence.draftStays") })} />
        )}
        {children({ isCompactLayout: isBelow })}
      </View>
    </View>
  );
}

const styles = StyleSheet.create(({ spacing }) => ({
  area: { width: "100%", flexShrink: 1, paddingHorizontal: { xs: spacing[2], md: spacing[4] } },
  column: { ...streamColumn, flexShrink: 1, gap: spacing[3], paddingTop: spacing[2], paddingBottom: spacing[4] },
}));

/*
 * Draws what follows the last row: the footer of the turn, a card for each request that waits for
 * an answer, and blank space that lifts them above whatever covers the bottom. Whether the
 * footer's menu is open is held here, because it also decides how much blank space is needed. The
 * cards get their check for meant presses through a context.
 */
import { memo, useRef, useState, type ReactNode } from "react";
import { View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { PendingPermissionEntry } from "@/session/session-state";
import { inlineDynamicStyle } from "@/ui/controls/inline-dynamic-style";
import { PermissionRequestCard } from "../../permissions/permission-request-card";
import { MeantPressContext, useMeantPresses } from "../../permissions/meant-presses";
import { useWayFromField } from "../../permissions/use-way-from-field";
import { TURN_FOOTER_BOTTOM_SPACING, TurnFooter } from "../footers/turn-footer";
import { streamColumn } from "../layout/stream-column";
import type { TurnFooterHost } from "../layout/stream-layout";
import { useStreamOwner } from "./stream-owner";

/**
 * `memo` compares these by identity, so a new `permissions` array draws the end again even if its
 * entries are the same.
 */
interface Props {
  isTurnActive: boolean;
  runningStartedAt: Date | null;
  /** Of the latest answer. */
  footerHost: TurnFooterHost | null;
  /** What the agent waits for. */
  permissions: readonly PendingPermissionEntry[];
  /** How much of the bottom is covered. */
  bottomClearance: number;
}

/** What stands below the newest row. */
export const StreamEnd = memo(function StreamEnd(props: Props) {
  const { isTurnActive, runningStartedAt, footerHost, permissions, bottomClearance } = props;
  const { serverId } = useStreamOwner();
  // Made once from the whole list and shared by all cards. As a hook it has to run even when there
  // are no requests.
  const isMeantPress = useMeantPresses(permissions);
  const [isMenuOpen, setMenuOpen] = useState(false);
  // An open menu counts as a footer even when the turn is over and there is no host.
  const hasFooter = isTurnActive || footerHost !== null || isMenuOpen;
  // The footer's own spacing lies at the very bottom only if no requests stand below it. It is
  // then taken off the blank space, so that it does not count twice; with requests, a clearance of
  // 100 gives the full 100.
  const ownSpacing = hasFooter && permissions.length === 0 ? TURN_FOOTER_BOTTOM_SPACING : 0;
  return (
    <>
      <TurnFooter
        isRunning={isTurnActive}
        runningStartedAt={runningStartedAt}
        host={footerHost}
        isMenuOpen={isMenuOpen}
        onMenuOpenChange={setMenuOpen}
      />
      {permissions.length > 0 && (
        <MeantPressContext value={isMeantPress}>
          <Requests>
            {permissions.map((permission) => (
              <PermissionRequestCard key={permission.key} permission={permission} serverId={serverId} />
            ))}
          </Requests>
        </MeantPressContext>
      )}
      {bottomClearance > ownSpacing && <View style={inlineDynamicStyle({ height: bottomClearance - ownSpacing })} />}
    </>
  );
});

/**
 * A component of its own, so that `useWayFromField` starts with the first request and ends when
 * the last one is gone.
 */
function Requests({ children }: { children: ReactNode }) {
  const box = useRef<HostInstance>(null);
  useWayFromField(box);
  return (
    <View ref={box} style={styles.permissions}>
      {children}
    </View>
  );
}

const styles = StyleSheet.create(({ spacing }) => ({
  permissions: { ...streamColumn, gap: spacing[2] },
}));

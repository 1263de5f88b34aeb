import { memo, use, useLayoutEffect, useState, type ReactNode } from "react";
import { View, type StyleProp, type ViewStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { IsPanelActiveContext, PanelActivity, PanelActivityContext } from "@/device/panel-activity";

/** False inside a panel that is hidden: time to pause queries, clocks and animations. */
export function useRetainedPanelActive(): boolean {
  return use(IsPanelActiveContext);
}

/** Tells its children whether they count as active, and leaves them visible either way. */
export function RetainedPanelActivity({ active, children }: { active: boolean; children: ReactNode }) {
  const isActive = useRetainedPanelActive() && active;
  const [activity] = useState(() => new PanelActivity(isActive));
  // Before the paint, so that what changed while the panel was hidden is drawn in the same frame.
  useLayoutEffect(() => activity.setActive(isActive), [activity, isActive]);
  return (
    <PanelActivityContext value={activity}>
      <IsPanelActiveContext value={isActive}>{children}</IsPanelActiveContext>
    </PanelActivityContext>
  );
}

interface Props {
  active: boolean;
  children: ReactNode;
  style?: StyleProp<ViewStyle>;
  testID?: string;
}

/**
 * Hides its children while inactive and keeps them mounted, with their scroll positions and half-typed text. They rest:
 * what they take from the stores of hosts draws nothing until they are shown again, and the first frame is up to date.
 */
export const RetainedPanel = memo(function RetainedPanel({ active, children, style, testID }: Props) {
  return (
    <RetainedPanelActivity active={active}>
      <View
        collapsable={false}
        testID={testID}
        pointerEvents={active ? "auto" : "none"}
        // Hidden comes last, so that no style of the caller's can show an inactive panel.
        style={[styles.panel, style, !active && styles.hidden]}
      >
        {children}
      </View>
    </RetainedPanelActivity>
  );
});

const styles = StyleSheet.create({
  panel: { flex: 1 },
  hidden: { display: "none" },
});

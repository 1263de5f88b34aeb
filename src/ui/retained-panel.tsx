import { createContext, memo, use, type ReactNode } from "react";
import { View, type StyleProp, type ViewStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";

const ActivityContext = createContext(true);

/** False inside a panel that is hidden: time to pause queries, clocks and animations. */
export function useRetainedPanelActive(): boolean {
  return use(ActivityContext);
}

/** Tells its children whether they count as active, and leaves them visible either way. */
export function RetainedPanelActivity({ active, children }: { active: boolean; children: ReactNode }) {
  return <ActivityContext value={useRetainedPanelActive() && active}>{children}</ActivityContext>;
}

interface Props {
  active: boolean;
  children: ReactNode;
  style?: StyleProp<ViewStyle>;
  testID?: string;
}

/** Hides its children while inactive and keeps them mounted, with their scroll positions and half-typed text. */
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

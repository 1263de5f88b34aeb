import { useEffect, useState, type ReactNode } from "react";
import { Pressable, View, type StyleProp, type ViewStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { getPanelStore } from "@/panels/panel-state/panel-store";
import { RetainedPanel } from "@/ui/retained-panel";
import { systemBackPress } from "@/ui/sheets/system-back-press";
import { useIsMobilePanelActive } from "./mobile-panels-provider";
import { MovedView } from "./moved-view";
import type { MovedViewProps } from "./moved-view-props";
import { getMobilePanelFrame } from "./panel-motion";
import { panelSwipes, type PanelSwipe } from "./panel-swipe";
import { PanelSwipeArea } from "./panel-swipe-area";
import { useIsPanelInSight } from "./use-is-panel-in-sight";

interface Side {
  closeSwipe: PanelSwipe;
  edge: ViewStyle;
  getBackdrop: MovedViewProps["getLook"];
  getPanel: MovedViewProps["getLook"];
}

const sides: Record<"agent-list" | "file-explorer", Side> = {
  "agent-list": {
    closeSwipe: panelSwipes.closeAgentList,
    edge: { left: 0 },
    getBackdrop: (position, width) => {
      "worklet";
      return { opacity: getMobilePanelFrame(position, width).leftBackdropOpacity };
    },
    getPanel: (position, width) => {
      "worklet";
      return { translateX: getMobilePanelFrame(position, width).leftTranslateX };
    },
  },
  "file-explorer": {
    closeSwipe: panelSwipes.closeFileExplorer,
    edge: { right: 0 },
    getBackdrop: (position, width) => {
      "worklet";
      return { opacity: getMobilePanelFrame(position, width).rightBackdropOpacity };
    },
    getPanel: (position, width) => {
      "worklet";
      return { translateX: getMobilePanelFrame(position, width).rightTranslateX };
    },
  },
};

const close = () => getPanelStore().getState().showMobileAgent();

function closeByBackPress(): boolean {
  close();
  return true;
}

interface Props {
  panel: "agent-list" | "file-explorer";
  panelStyle?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/**
 * One of the two side panels, over the screen. Its content is there from the first time that it comes into sight, and
 * rests while it is out of it. It takes touches only once it has fully slid in, and until it has fully slid out.
 */
export function MobilePanelOverlay({ panel, panelStyle, children }: Props) {
  const isActive = useIsMobilePanelActive(panel);
  const isInSight = useIsPanelInSight(panel);
  const [isMounted, setIsMounted] = useState(false);
  if (isInSight && !isMounted) setIsMounted(true);
  useEffect(() => (isActive ? systemBackPress?.subscribe(closeByBackPress) : undefined), [isActive]);
  if (!isMounted) return null;
  const { closeSwipe, edge, getBackdrop, getPanel } = sides[panel];
  return (
    <RetainedPanel active={isInSight} style={styles.layer}>
      <View
        nativeID={`${panel}-gesture-host`}
        style={styles.host}
        pointerEvents={isActive ? "auto" : "none"}
        aria-hidden={!isActive}
      >
        <PanelSwipeArea swipe={closeSwipe} onSwipe={close}>
          <MovedView getLook={getBackdrop} style={styles.layer}>
            <Pressable
              style={styles.backdrop}
              testID={isActive ? `${panel}-backdrop` : undefined}
              accessible={false}
              focusable={false}
              aria-hidden
              onPress={close}
            />
          </MovedView>
          <MovedView getLook={getPanel} style={[styles.panel, edge, panelStyle]}>
            {children}
          </MovedView>
        </PanelSwipeArea>
      </View>
    </RetainedPanel>
  );
}

const styles = StyleSheet.create({
  layer: { position: "absolute", top: 0, right: 0, bottom: 0, left: 0, zIndex: 1 },
  host: { flex: 1 },
  backdrop: { flex: 1, backgroundColor: "rgba(0, 0, 0, 0.5)" },
  panel: { position: "absolute", top: 0, bottom: 0, width: "100%", overflow: "hidden", zIndex: 1 },
});

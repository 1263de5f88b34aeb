/*
 * Lays a side panel and its dimmed backdrop over the screen, and gathers the ways to close it: a
 * tap on the backdrop, a swipe, the system's back press and Escape. All of them only change the
 * panel store; the provider hears of that and sets the strip of panels moving. The strip's
 * position then drives the backdrop's opacity and the panel's shift, without this component being
 * rendered for each frame.
 */
import { useEffect, useState, type ReactNode } from "react";
import { Pressable, View, type StyleProp, type ViewStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { isRecord } from "@/base/is-record";
import { isWeb } from "@/device/platform";
import { getPanelStore } from "@/panels/panel-state/panel-store";
import type { OverlayKeyEvent } from "@/ui/overlays/overlay-stack";
import { useWebOverlayRegistration } from "@/ui/overlays/use-web-overlay-registration";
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

/**
 * The looks are made once here and not within the component, because MovedView takes getLook as a
 * dependency: a new function at each render would make it set up its following again.
 */
const sides: Record<"agent-list" | "file-explorer", Side> = {
  "agent-list": {
    closeSwipe: panelSwipes.closeAgentList,
    edge: { left: 0 },
    // The directive makes this a worklet. The native MovedView calls it from an animated style,
    // which runs on the UI thread, where a plain function could not be called.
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

/** What lies in the panel has Escape first: a field drops what is typed, a diff its selection. No agent stops for it. */
function leaveEscapeInside({ key, target }: OverlayKeyEvent): boolean {
  // Other keys are left alone. Escape is always claimed, but from an element inside the panel it
  // closes nothing here: it bubbles up to the host view, where closeByKey decides. An event on the
  // body never passes the host view, so it has to be handled at once.
  if (key !== "Escape") return false;
  // The focus is nowhere once the control that had it has gone.
  if (isRecord(target) && target["tagName"] === "BODY") close();
  return true;
}

/** Comes after whatever lies in the panel. */
const closeByKey: object = isWeb
  ? {
      onKeyDown(event: { key: string; defaultPrevented: boolean }) {
        // A control inside the panel that has used the key says so by preventing its default, and
        // the panel then stays.
        if (event.key === "Escape" && !event.defaultPrevented) close();
      },
    }
  : {};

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
  // Set while rendering, so React renders again at once, before any child is drawn without its
  // content. The check for isMounted keeps this from looping, and as nothing sets it back, the
  // content stays mounted.
  if (isInSight && !isMounted) setIsMounted(true);
  // Subscribed only while the panel is active, so that a closed panel does not take the back
  // press. Where there is no systemBackPress, nothing happens.
  useEffect(() => (isActive ? systemBackPress?.subscribe(closeByBackPress) : undefined), [isActive]);
  const registration = useWebOverlayRegistration({ active: isActive, layer: 0, onKeyDown: leaveEscapeInside });
  // Must stay below the hooks, which have to run in the same order at every render.
  if (!isMounted) return null;
  const { closeSwipe, edge, getBackdrop, getPanel } = sides[panel];
  return (
    <RetainedPanel active={isInSight} style={styles.layer}>
      <View
        {...closeByKey}
        ref={registration}
        tabIndex={-1}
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
  host: { flex: 1, _web: { outlineWidth: 0 } },
  backdrop: { flex: 1, backgroundColor: "rgba(0, 0, 0, 0.5)" },
  panel: { position: "absolute", top: 0, bottom: 0, width: "100%", overflow: "hidden", zIndex: 1 },
});

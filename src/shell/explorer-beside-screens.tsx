/*
 * Places the explorer around the screens according to one presentation value: "overlay" mounts a
 * swipe-in panel, "dock" a column in the same row, and "pane" leaves it out here. The hook at the
 * end builds the model that both forms need, from the active workspace selection and that
 * workspace's fields. A null model hides both forms and disables the swipe. Both explorer
 * components are loaded through `latePage` with dynamic imports.
 */
import { dequal } from "dequal";
import { useEffect, useState, type ReactNode } from "react";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { MobilePanelOverlay } from "@/chrome/mobile-panels/mobile-panel-overlay";
import { useIsMobilePanelActive } from "@/chrome/mobile-panels/mobile-panels-provider";
import { panelSwipes } from "@/chrome/mobile-panels/panel-swipe";
import { PanelSwipeArea } from "@/chrome/mobile-panels/panel-swipe-area";
import {
  resolveCompactExplorerSidebarHostModel,
  type CompactExplorerSidebarHostModel,
} from "@/panels/explorer-sidebar/compact-explorer-model";
import { resolveExplorerSidebarPresentation } from "@/panels/explorer-sidebar/explorer-presentation";
import { getPanelStore } from "@/panels/panel-state/panel-store";
import { useActiveWorkspaceSelection } from "@/replica/opening-workspaces/last-workspace";
import { useWorkspaceFields } from "@/replica/workspace/use-workspaces";
import { latePage } from "@/ui/late-page";
import { HEADER_TOP_PADDING_MOBILE } from "@/ui/layout";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { useHasAppChrome } from "./use-has-app-chrome";

const CompactExplorerSidebar = latePage(
  async () => (await import("@/explorer/sidebar/compact-explorer-sidebar")).CompactExplorerSidebar,
);
const NativeExplorerSidebarDock = latePage(
  async () => (await import("@/explorer/sidebar/native-explorer-sidebar-dock")).NativeExplorerSidebarDock,
);

/**
 * The explorer of the workspace on screen, wherever it is no pane of that workspace: on a phone it slides in from the
 * right, on a tablet it stands beside the screen.
 */
export function ExplorerBesideScreens({ children }: { children: ReactNode }) {
  const presentation = resolveExplorerSidebarPresentation({ isCompact: useIsCompactFormFactor() });
  // The hook stands left of `&&` so that it runs on each render, whatever the presentation is.
  const isEnabled = useHasAppChrome() && presentation !== "pane";
  const model = useActiveCompactExplorerSidebarModel(isEnabled);
  // Stays 0 until the first layout. The row that is measured holds the dock too, so this is the
  // width of screen and dock together.
  const [containerWidth, setContainerWidth] = useState(0);
  const isOverlay = presentation === "overlay";
  const isActive = useIsMobilePanelActive("file-explorer");
  return (
    <>
      <PanelSwipeArea
        swipe={panelSwipes.openFileExplorer}
        isEnabled={isOverlay && Boolean(model?.workspaceRoot)}
        isCovered={isOverlay && isActive}
        onSwipe={() => {
          // Without a workspace root there is no directory to open, so the swipe does nothing.
          // With one, the root doubles as the `cwd` that the store asks for.
          if (model?.workspaceRoot)
            getPanelStore()
              .getState()
              .openCompactFileExplorer({ ...model, cwd: model.workspaceRoot });
        }}
      >
        <View style={styles.row} onLayout={({ nativeEvent }) => setContainerWidth(nativeEvent.layout.width)}>
          <View style={styles.screen}>{children}</View>
          {model && presentation === "dock" && (
            <NativeExplorerSidebarDock model={model} containerWidth={containerWidth} />
          )}
        </View>
      </PanelSwipeArea>
      {model && isOverlay && (
        <MobilePanelOverlay panel="file-explorer" panelStyle={styles.panel}>
          <CompactExplorerSidebar model={model} />
        </MobilePanelOverlay>
      )}
    </>
  );
}

/** Null without a workspace on screen, which also closes the explorer. */
function useActiveCompactExplorerSidebarModel(isEnabled: boolean): CompactExplorerSidebarHostModel | null {
  const selection = useActiveWorkspaceSelection();
  const { serverId, workspaceId } = selection ?? {};
  const workspace = useWorkspaceFields(serverId, workspaceId, ({ workspaceDirectory, gitRuntime }) => ({
    workspaceDirectory,
    isGit: Boolean(gitRuntime),
  }));
  const isActive = useIsMobilePanelActive("file-explorer");
  const [previous, setPrevious] = useState<CompactExplorerSidebarHostModel | null>(null);
  // The earlier model is offered to the resolver while the explorer is open and withheld once it
  // is closed, so a closed explorer does not carry an old workspace into its next opening.
  const model = resolveCompactExplorerSidebarHostModel({ selection, workspace, previous: isActive ? previous : null });
  const kept = isActive ? model : null;
  // Sets state during rendering, which React allows if it settles. The comparison by value makes
  // it settle: a new but equal object would otherwise cause a render each time. While closed, both
  // sides are null and nothing is set.
  if (!dequal(kept, previous)) setPrevious(kept);
  const isLost = isEnabled && isActive && !selection;
  // The store is changed in an effect, since other components read it and must not be updated
  // while this one renders.
  useEffect(() => {
    if (isLost) getPanelStore().getState().showMobileAgent();
  }, [isLost]);
  // The hooks above run even when the explorer is disabled; just the result is withheld.
  return isEnabled ? model : null;
}

const styles = StyleSheet.create(({ colors }, { insets }) => ({
  row: { flex: 1, flexDirection: "row" },
  screen: { flex: 1, minWidth: 0 },
  panel: { paddingTop: insets.top + HEADER_TOP_PADDING_MOBILE, backgroundColor: colors.surfaceSidebar },
}));

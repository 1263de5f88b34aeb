/*
 * Lays out the sidebar as a resizable column: navigation rows on top, then the list, callouts and
 * footer. The width asked for lives in the panel store, and is fitted to the window each time the
 * column is drawn. Dragging the right edge uses the same fitting and reports back to the store,
 * which draws the column anew. Pointer moves over the column are passed to noteAim, and the
 * presses in list and footer run columnActions, which have no step before them.
 */
import { useTranslation } from "react-i18next";
import { useWindowDimensions, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { resolveDesktopSidebarWidth } from "@/chrome/window/desktop-app-chrome-layout";
import { ResizableColumn } from "@/chrome/window/resizable-column";
import { TitlebarDragRegion } from "@/chrome/window/titlebar-drag-region";
import { usePanelStore } from "@/panels/panel-state/use-panel-store";
import { HEADER_INNER_HEIGHT } from "@/ui/layout";
import { RetainedPanel } from "@/ui/retained-panel";
import { useOwnsWindowChromeCorner } from "@/ui/window-regions/use-window-chrome";
import { SidebarCalloutViewport } from "../callouts/sidebar-callout-viewport";
import { noteAim } from "../model/aim";
import { SidebarNavRows } from "../nav/sidebar-nav-rows";
import { columnActions } from "./sidebar-actions";
import { SidebarFooter } from "./sidebar-footer";
import { SidebarListArea } from "./sidebar-list-area";

/** The sidebar as a column at the left edge of a wide window. While not active it is hidden, and keeps its state. */
export function DesktopSidebar({ active }: { active: boolean }) {
  const { t } = useTranslation();
  // This is the width asked for, not the one drawn. Narrowing the window changes only the result
  // of fitWidth, so the stored width is still there when the window grows again.
  const requestedWidth = usePanelStore(({ sidebarWidth }) => sidebarWidth);
  const setSidebarWidth = usePanelStore((panels) => panels.setSidebarWidth);
  const { width: viewportWidth } = useWindowDimensions();
  // Used both for drawing and by the column while it is resized, so the two can't disagree about
  // the limits. It closes over viewportWidth, so each new window width brings a new function.
  const fitWidth = (width: number) => {
    "worklet";
    // The "worklet" mark lets this run on the UI thread, so whatever is called here must be able
    // to run there as well.
    return resolveDesktopSidebarWidth({ requestedWidth: width, viewportWidth });
  };
  // Where the window's own buttons occupy this corner, an empty strip as high as the header keeps
  // the rows clear of them. The rows then drop their top padding, since the strip already sets
  // them apart.
  const isUnderWindowButtons = useOwnsWindowChromeCorner("top-left");
  return (
    <RetainedPanel active={active} style={styles.place}>
      <ResizableColumn
        edge="right"
        width={fitWidth(requestedWidth)}
        fitWidth={fitWidth}
        onResize={setSidebarWidth}
        label={t("sidebar.actions.resize")}
        testID="left-sidebar-resize-handle"
        style={styles.column}
      >
        <View
          role="navigation"
          aria-label={t("sidebar.sections.workspaces")}
          style={styles.landmark}
          onPointerMove={noteAim}
        >
          <View>
            <TitlebarDragRegion />
            {isUnderWindowButtons && <View style={styles.windowButtons} />}
            <SidebarNavRows style={[styles.nav, isUnderWindowButtons && styles.navBelowButtons]} />
          </View>
          <SidebarListArea actions={columnActions} />
          <SidebarCalloutViewport />
          <SidebarFooter actions={columnActions} />
        </View>
      </ResizableColumn>
    </RetainedPanel>
  );
}

/**
 * minHeight 0 lets the landmark become smaller than its content, so a long list has to scroll
 * inside it and doesn't push the footer out of the window.
 */
const styles = StyleSheet.create(({ colors, spacing }, { insets }) => ({
  // Its edge can be grabbed from the content's side too.
  place: { flexGrow: 0, flexShrink: 0, flexBasis: "auto", zIndex: 1 },
  column: {
    flex: 1,
    paddingTop: insets.top,
    borderRightWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surfaceSidebar,
  },
  landmark: { flex: 1, minHeight: 0 },
  windowButtons: { height: HEADER_INNER_HEIGHT },
  nav: { padding: spacing[2], borderBottomWidth: 1, borderColor: colors.border },
  navBelowButtons: { paddingTop: 0 },
}));

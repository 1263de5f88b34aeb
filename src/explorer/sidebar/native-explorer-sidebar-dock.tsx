/*
 * Docks the explorer beside the screen at a width that can be dragged. The wanted width is stored
 * for each workspace and fitted to the container at rendering, so what is stored and what is shown
 * can differ. Whether it is open comes from the panel store, and closing goes back through that
 * store.
 */
import { useTranslation } from "react-i18next";
import { StyleSheet } from "react-native-unistyles";
import { ResizableColumn } from "@/chrome/window/resizable-column";
import { ownEntry } from "@/base/own-entry";
import type { CompactExplorerSidebarHostModel } from "@/panels/explorer-sidebar/compact-explorer-model";
import { resolveExplorerSidebarWidth } from "@/panels/explorer-sidebar/explorer-sidebar-width";
import { selectIsCompactFileExplorerOpen } from "@/panels/panel-state/panel-state";
import { getPanelStore } from "@/panels/panel-state/panel-store";
import { usePanelStore } from "@/panels/panel-state/use-panel-store";
import { useWorkspaceLayoutStore } from "@/session/workspace-layout/use-layout-store";
import { HEADER_TOP_PADDING_MOBILE } from "@/ui/layout";
import { RetainedPanel } from "@/ui/retained-panel";
import { ExplorerSidebarContent } from "./explorer-sidebar-content";

interface Props {
  model: CompactExplorerSidebarHostModel;
  /** The width of the screen and the dock together; 0 until it is measured. */
  containerWidth: number;
}

const close = () => getPanelStore().getState().showMobileAgent();
/**
 * Passed as `onLeave`: the dock covers nothing, so it has no need to close before a file opens.
 */
const stay = () => {};

/** The explorer as a column beside the screen, on tablets. Files open in the screen, and it stays. */
export function NativeExplorerSidebarDock({ model, containerWidth }: Props) {
  const { t } = useTranslation();
  const { persistenceKey } = model;
  // The dock stays rendered when closed and only turns inactive, so its content can keep its
  // state.
  const isOpen = usePanelStore(selectIsCompactFileExplorerOpen);
  // A workspace without a stored width gives undefined, which `fitWidth` accepts and leaves to the
  // resolver.
  const requestedWidth = useWorkspaceLayoutStore((state) =>
    ownEntry(state.explorerSidebarWidthByWorkspace, persistenceKey),
  );
  const resize = useWorkspaceLayoutStore((state) => state.resizeExplorerSidebar);
  // The same function fits the stored width and the one being dragged, so both keep to the same
  // limits. It captures `containerWidth` and is made anew at each render, so a turned tablet gets
  // new limits.
  const fitWidth = (width?: number) => {
    "worklet";
    // The directive above lets this run on the UI thread during a drag; what is called here must
    // be able to run there too.
    return resolveExplorerSidebarWidth({ requestedWidth: width, containerWidth });
  };
  return (
    <RetainedPanel active={isOpen} style={styles.place} testID="native-explorer-sidebar-dock">
      <ResizableColumn
        edge="left"
        width={fitWidth(requestedWidth)}
        fitWidth={fitWidth}
        onResize={(width) => resize(persistenceKey, width)}
        label={t("workspace.tabs.actions.resizePanes")}
        testID="native-explorer-sidebar-resize-handle"
        style={styles.column}
      >
        <ExplorerSidebarContent key={persistenceKey} model={model} isOpen={isOpen} onClose={close} onLeave={stay} />
      </ResizableColumn>
    </RetainedPanel>
  );
}

/**
 * The column reaches up to the edge of the screen, so it adds the top inset and the header's
 * padding itself. It neither grows nor shrinks in the row: its width is that of the resizable
 * column.
 */
const styles = StyleSheet.create(({ colors }, { insets }) => ({
  place: { flexGrow: 0, flexShrink: 0, flexBasis: "auto", zIndex: 1 },
  column: {
    flex: 1,
    minHeight: 0,
    paddingTop: insets.top + HEADER_TOP_PADDING_MOBILE,
    borderLeftWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surfaceSidebar,
  },
}));

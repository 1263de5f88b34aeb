import { RenderProfile } from "@/rich-text/render-profile";
import { RetainedPanel } from "@/ui/retained-panel";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import type { PaneContentModel } from "./pane-content-model";
import type { WorkspacePaneTabDescriptor } from "./pane-state";
import { WorkspacePaneContent } from "./workspace-pane-content";

/** So many tabs of a pane stay mounted, and all with unsaved changes. */
export const MOUNTED_TABS = 3;

export interface PanelSurroundings {
  isWorkspaceFocused: boolean;
  onFocusPane?: (paneId: string) => void;
  buildPaneContentModel: (input: { paneId: string; tab: WorkspacePaneTabDescriptor }) => PaneContentModel;
}

interface Props extends PanelSurroundings {
  paneId: string;
  tab: WorkspacePaneTabDescriptor;
  /** Otherwise it rests, and is shown as it was left when its turn comes. */
  isShown: boolean;
  /** The person works in it. */
  isFocused: boolean;
}

/** The panel of one tab. */
export function MountedPanel({ paneId, tab, isShown, isFocused, ...surroundings }: Props) {
  const { isWorkspaceFocused, onFocusPane, buildPaneContentModel } = surroundings;
  const slot = useIsCompactFormFactor() ? "MobileMountedTabSlot" : "DesktopMountedTab";
  return (
    <RetainedPanel active={isShown}>
      <RenderProfile id={`${slot}:${tab.kind}:${tab.tabId}`}>
        <WorkspacePaneContent
          content={buildPaneContentModel({ paneId, tab })}
          isWorkspaceFocused={isWorkspaceFocused}
          isPaneFocused={isFocused}
          onFocusPane={() => onFocusPane?.(paneId)}
        />
      </RenderProfile>
    </RetainedPanel>
  );
}

/*
 * Puts a tab's panel on screen and hands it everything through two contexts, one for its tab and
 * operations, one for focus. The operations are first wrapped so that their identity stays fixed
 * while the latest given function is the one that runs. The panel itself gets no props.
 */
import { RenderProfile } from "@/rich-text/render-profile";
import { useStableEvent } from "@/ui/use-stable-event";
import type { PaneContentModel } from "./pane-content-model";
import { createPaneFocusContextValue, PaneFocusProvider, PaneProvider, type PaneContextValue } from "./pane-context";

interface Props {
  content: PaneContentModel;
  isWorkspaceFocused: boolean;
  isPaneFocused: boolean;
  onFocusPane?: () => void;
}

function doNothing(): void {}

/** Changes only with what the panel shows: its operations stay the same, and do what they were last given to do. */
function useSteadyContext(given: PaneContextValue): PaneContextValue {
  const openTab = useStableEvent(given.openTab);
  const openPreferredTarget = useStableEvent(given.openPreferredTarget);
  // Hooks have to run in the same order on every render, so an absent operation is replaced by one
  // that does nothing instead of skipping the call. The next line then takes it away again,
  // because panels tell from its absence that it is not on offer.
  const toSide = useStableEvent(given.openTargetToSide ?? doNothing);
  const openTargetToSide = given.openTargetToSide && toSide;
  const closeCurrentTab = useStableEvent(given.closeCurrentTab);
  const retargetCurrentTab = useStableEvent(given.retargetCurrentTab);
  const setCurrentTabState = useStableEvent(given.setCurrentTabState);
  const openFileInWorkspace = useStableEvent(given.openFileInWorkspace);
  const toImportSheet = useStableEvent(given.openImportSheet ?? doNothing);
  const openImportSheet = given.openImportSheet && toImportSheet;
  const { serverId, workspaceId, host, tabId, target, state, fileNavigationRevision } = given;
  return {
    serverId,
    workspaceId,
    host,
    tabId,
    target,
    state,
    fileNavigationRevision,
    openTab,
    openPreferredTarget,
    ...(openTargetToSide && { openTargetToSide }),
    closeCurrentTab,
    retargetCurrentTab,
    setCurrentTabState,
    openFileInWorkspace,
    ...(openImportSheet && { openImportSheet }),
  };
}

/** Draws the panel of a tab, within all that it can know and do. */
export function WorkspacePaneContent({ content, isWorkspaceFocused, isPaneFocused, onFocusPane }: Props) {
  // The key is made from workspace and tab, so a change of tab mounts a fresh component rather
  // than handing one tab's local state to another.
  const { key, Component, paneContextValue } = content;
  const context = useSteadyContext(paneContextValue);
  // MountedPanel writes its handler inline, so without this wrapper the focus context could get a
  // different function with each render.
  const focusPane = useStableEvent(onFocusPane ?? doNothing);
  const focus = createPaneFocusContextValue({ isWorkspaceFocused, isPaneFocused, onFocusPane: focusPane });
  return (
    <RenderProfile id={`WorkspacePaneContent:${context.target.kind}:${context.tabId}`}>
      <PaneProvider value={context}>
        <PaneFocusProvider value={focus}>
          <Component key={key} />
        </PaneFocusProvider>
      </PaneProvider>
    </RenderProfile>
  );
}

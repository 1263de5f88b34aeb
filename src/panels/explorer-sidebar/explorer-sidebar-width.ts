const DEFAULT_WIDTH = 320;
export const EXPLORER_SIDEBAR_MIN_WIDTH = 240;
/** The panes beside it keep so much. */
const MAIN_AREA_WIDTH = 400;

interface Widths {
  /** As the person has dragged it. */
  requestedWidth?: number | undefined;
  /** That of the panes and the explorer together; 0 until it is measured. */
  containerWidth: number;
}

/** Also runs in worklets, while the explorer's edge is dragged. */
export function resolveExplorerSidebarWidth({ requestedWidth = DEFAULT_WIDTH, containerWidth }: Widths): number {
  "worklet";
  const most =
    containerWidth > 0 ? Math.max(EXPLORER_SIDEBAR_MIN_WIDTH, containerWidth - MAIN_AREA_WIDTH) : requestedWidth;
  return Math.max(EXPLORER_SIDEBAR_MIN_WIDTH, Math.min(most, requestedWidth));
}

/** The shares of the panes and of the explorer. */
export function resolveExplorerSidebarDockSizes(widths: Widths): [number, number] {
  if (widths.containerWidth <= 0) return [1, 0];
  const share = resolveExplorerSidebarWidth(widths) / widths.containerWidth;
  return [1 - share, share];
}

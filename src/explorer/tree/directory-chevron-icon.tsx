/*
 * Draws a folder's chevron, and a spinner in its place once loading has gone on for a while.
 */
import { LoadingSpinner } from "@/ui/controls/activity-indicator";
import { TreeChevron } from "@/ui/tree-row/tree-chevron";
import { WORKSPACE_TREE_ICON_SIZE, WORKSPACE_TREE_LOADING_ICON_SIZE } from "@/ui/tree-row/tree-row-metrics";
import { useDebouncedValue } from "@/ui/use-debounced-value";

const styles = { spinner: { width: WORKSPACE_TREE_ICON_SIZE, height: WORKSPACE_TREE_ICON_SIZE } };

/** Most folders are listed before a spinner could be seen for what it is. */
const PATIENCE_MS = 250;

export function DirectoryChevronIcon({ loading, expanded }: { loading: boolean; expanded: boolean }) {
  // The debounced value lags at the end too, so `loading` is asked again to drop the spinner at
  // once. A load of 100 ms shows none; one of 400 ms shows it for the last 150.
  const isLong = useDebouncedValue(loading, PATIENCE_MS) && loading;
  return isLong ? (
    <LoadingSpinner size={WORKSPACE_TREE_LOADING_ICON_SIZE} style={styles.spinner} />
  ) : (
    <TreeChevron expanded={expanded} />
  );
}

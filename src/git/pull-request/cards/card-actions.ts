import type { PrPaneActivity, PrThreadEntry } from "../timeline";

/** What the pane does for its cards. */
export interface CardActions {
  /** As the forge is called. */
  brandLabel: string;
  /** Null where nothing can be added to a chat. */
  addToChat: ((item: PrPaneActivity | PrThreadEntry) => void) | null;
  onToggleCollapsed: (entryId: string, isCollapsed: boolean) => void;
}

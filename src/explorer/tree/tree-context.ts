import { createContext, use } from "react";
import type { FileExplorerEntry } from "@/protocol/file-messages";
import type { ExplorerStatePlace } from "./use-explorer-state";

/** An entry, and what the ids of its menu begin with. */
export interface MenuSubject {
  entry: FileExplorerEntry;
  testID: string;
}

/** What the rows of a tree have in common. It stays the same, so that no row is drawn anew for it. */
export interface ExplorerTreeContextValue extends ExplorerStatePlace {
  workspaceId: string | undefined;
  /** A finger opens menus by resting. A mouse that is slow to let go still presses. */
  hasLongPress: boolean;
  /** Opens a file, opens or closes a folder. */
  pressEntry: (entry: FileExplorerEntry) => void;
  /** At the place of the event. Null for the root's menu. */
  openMenu: (subject: MenuSubject | null, event: unknown) => void;
}

const ExplorerTreeContext = createContext<ExplorerTreeContextValue | null>(null);
export const ExplorerTreeProvider = ExplorerTreeContext.Provider;

export function useExplorerTree(): ExplorerTreeContextValue {
  const tree = use(ExplorerTreeContext);
  if (!tree) throw new Error("A row must stand in a tree");
  return tree;
}

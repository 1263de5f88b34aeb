import { z } from "zod";

/** What a view of changes keeps for itself, as long as its tab is there. */
export const changesStateSchema = z.object({
  /** The tree of files stands beside the changes. */
  treeVisible: z.boolean(),
  /** In the order in which they were folded. */
  collapsedFilePaths: z.array(z.string()),
  collapsedFolderPaths: z.array(z.string()),
  commitsCollapsed: z.boolean(),
  /** As the person has dragged the tree. */
  treeWidth: z.number().positive().optional(),
});
export type ChangesState = z.infer<typeof changesStateSchema>;

export const defaultChangesState: ChangesState = {
  // The explorer, as wide as it is at first, would leave the changes no room beside it.
  treeVisible: false,
  collapsedFilePaths: [],
  collapsedFolderPaths: [],
  commitsCollapsed: true,
};

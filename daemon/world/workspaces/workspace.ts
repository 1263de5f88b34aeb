import { randomBytes } from "node:crypto";
import { z } from "zod";

/** What has a default can be wrong in the file without costing the workspace. */
export const WorkspaceSchema = z.object({
  id: z.string(),
  projectId: z.string(),
  directory: z.string(),
  /** The daemon made the folder, and may remove it. */
  isWorktree: z.boolean(),
  /** What the worktree was made for: if it is gone when an archived workspace is wanted back, it is made again. */
  branch: z.string().nullable().default(null),
  title: z.string().nullable().default(null),
  pinnedAt: z.string().nullable().default(null),
  createdAt: z.string(),
  archivedAt: z.string().nullable(),
  /** It is being put away. What the daemon's end has cut short goes on from here at its next start. */
  archiving: z
    .object({
      at: z.string(),
      removesWorktree: z.boolean(),
      /** What was not committed is in the repository. From then on the folder may be half gone. */
      isWorkKept: z.boolean(),
    })
    .optional(),
  /** The change request of its branch that was seen open last. One that was merged before that, the person has kept. */
  openRequest: z.number().optional(),
  /** Its change request was merged, and it is put away once nobody works in it any more. */
  isMerged: z.boolean().optional(),
  /** Under which it was made, so that a repeated request doesn't make another. */
  creationKey: z.string().optional(),
});
export type Workspace = z.infer<typeof WorkspaceSchema>;

export const makeWorkspaceId = (): string => `wks_${randomBytes(8).toString("hex")}`;

import { z } from "zod";

export const ProjectKindSchema = z.enum(["git", "non_git", "directory"]);

export const WorkspaceProjectDescriptorPayloadSchema = z.object({
  projectId: z.string(),
  projectKey: z.string().optional(),
  projectDisplayName: z.string(),
  projectCustomName: z.string().nullish(),
  projectCustomIconRevision: z.string().nullish(),
  /** Changes with the icon, be it a custom or an automatic one. */
  projectIconRevision: z.string().optional(),
  projectRootPath: z.string(),
  projectKind: ProjectKindSchema,
  syncSeq: z.int().positive().optional(),
});
export type WorkspaceProjectDescriptorPayload = z.infer<typeof WorkspaceProjectDescriptorPayloadSchema>;

export const ProjectCheckoutLiteNotGitPayloadSchema = z.object({
  cwd: z.string(),
  isGit: z.literal(false),
  currentBranch: z.null(),
  remoteUrl: z.null(),
  worktreeRoot: z.null().default(null),
  isRuvakOwnedWorktree: z.literal(false),
  mainRepoRoot: z.null(),
});

const gitCheckout = {
  cwd: z.string(),
  isGit: z.literal(true),
  currentBranch: z.string().nullable(),
  remoteUrl: z.string().nullable(),
  worktreeRoot: z.string().optional(),
};

function fillWorktreeRoot<Checkout extends { cwd: string; worktreeRoot?: string }>(checkout: Checkout) {
  return { ...checkout, worktreeRoot: checkout.worktreeRoot ?? checkout.cwd };
}

/** A repository, or a worktree that the daemon did not make. */
export const ProjectCheckoutLiteGitNonRuvakPayloadSchema = z
  .object({
    ...gitCheckout,
    isRuvakOwnedWorktree: z.literal(false),
    mainRepoRoot: z.string().nullable().default(null),
  })
  .transform(fillWorktreeRoot);

/** A worktree that the daemon made and owns. */
export const ProjectCheckoutLiteGitRuvakPayloadSchema = z
  .object({ ...gitCheckout, isRuvakOwnedWorktree: z.literal(true), mainRepoRoot: z.string() })
  .transform(fillWorktreeRoot);

export const ProjectCheckoutLitePayloadSchema = z.discriminatedUnion("isGit", [
  ProjectCheckoutLiteNotGitPayloadSchema,
  z.discriminatedUnion("isRuvakOwnedWorktree", [
    ProjectCheckoutLiteGitNonRuvakPayloadSchema,
    ProjectCheckoutLiteGitRuvakPayloadSchema,
  ]),
]);

/** Where an agent or a workspace sits in its project. */
export const ProjectPlacementPayloadSchema = z.object({
  projectKey: z.string(),
  projectName: z.string(),
  workspaceName: z.string().nullish(),
  checkout: ProjectCheckoutLitePayloadSchema,
});
export type ProjectPlacementPayload = z.infer<typeof ProjectPlacementPayloadSchema>;

/** Choosing "automatic" removes a custom icon; `data` is the image file in base64. */
export const ProjectIconSourceSchema = z.discriminatedUnion("type", [
  z.object({ type: z.literal("automatic") }),
  z.object({ type: z.literal("upload"), data: z.string() }),
]);
export type ProjectIconSource = z.infer<typeof ProjectIconSourceSchema>;

export const ProjectIconPayloadSchema = z.object({
  /** The image file in base64. */
  data: z.string(),
  mimeType: z.string(),
});
export type ProjectIconPayload = z.infer<typeof ProjectIconPayloadSchema>;

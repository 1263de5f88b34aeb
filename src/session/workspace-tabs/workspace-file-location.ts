import { z } from "zod";

const line = z.int().positive().optional().catch(undefined);

export const RawFileLocationSchema = z.object({
  /**
   * Absolute, below the home of whoever runs the host ("~/"), or below the workspace's directory. File names may hold
   * any character but NUL, also line breaks and spaces at their ends.
   */
  path: z.string().regex(/^[^\0]+$/),
  lineStart: line,
  lineEnd: line,
});

/** Leaves out lines that make no sense. */
export function toFileLocation({ path, lineStart, lineEnd = 0 }: z.infer<typeof RawFileLocationSchema>) {
  return { path, ...(lineStart && { lineStart, ...(lineEnd > lineStart && { lineEnd }) }) };
}

/** A file as seen from a workspace, and the lines to look at: one, or several up to `lineEnd`. */
export type WorkspaceFileLocation = ReturnType<typeof toFileLocation>;

/** Null for what names no file. */
export function normalizeWorkspaceFileLocation(raw: unknown): WorkspaceFileLocation | null {
  const { data } = RawFileLocationSchema.safeParse(raw);
  return data ? toFileLocation(data) : null;
}

/** Other lines of the same file are another location. */
export function workspaceFileLocationsEqual(one: WorkspaceFileLocation, other: WorkspaceFileLocation): boolean {
  return one.path === other.path && one.lineStart === other.lineStart && one.lineEnd === other.lineEnd;
}

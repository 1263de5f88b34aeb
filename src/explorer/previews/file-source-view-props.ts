import type { WorkspaceFileLocation } from "@/session/workspace-tabs/workspace-file-location";

export interface FileSourceViewProps {
  content: string;
  /** Chooses the language. */
  filename: string;
  /** The view goes to its first line. */
  location: WorkspaceFileLocation;
  /** Counts how often the location was opened: each time its line is gone to anew. */
  navigationRevision: number;
  /** In bytes. */
  size: number;
  /** Shown in place of a text that is too large. */
  tooLargeMessage: string;
}

import type { ExplorerFile as WireExplorerFile, FileExplorerDirectory } from "../protocol/file-messages.ts";

/** A file read for display. */
export interface ExplorerFile extends Pick<WireExplorerFile, "path" | "kind" | "size" | "modifiedAt" | "revision"> {
  encoding: "utf-8" | "none";
  /** Of a text. Without its byte order mark, which `hasBom` tells of. */
  content?: string;
  hasBom: boolean;
  mimeType: string;
}

/** What the file explorer of one workspace holds. Paths are relative to the workspace's root, which is ".". */
export interface ExplorerState {
  /** The last listing of each directory. */
  directories: ReadonlyMap<string, FileExplorerDirectory>;
  files: ReadonlyMap<string, ExplorerFile>;
  isLoading: boolean;
  lastError: string | null;
  pendingRequest: { path: string; mode: "list" | "file" } | null;
  currentPath: string;
  /** The directories gone to, in order. */
  history: string[];
  lastVisitedPath: string;
  selectedEntryPath: string | null;
}

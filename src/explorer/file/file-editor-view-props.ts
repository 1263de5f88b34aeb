import type { WorkspaceFileLocation } from "@/session/workspace-tabs/workspace-file-location";
import type { FileViewTheme } from "../code/file-view-theme";
import type { FileEditorModel } from "./file-editor-model";

export interface FileEditorViewProps {
  model: FileEditorModel;
  /** Chooses the language. */
  filename: string;
  /** The view goes to its first line. */
  location: WorkspaceFileLocation;
  /** Counts how often the location was opened: each time its line is gone to anew. */
  navigationRevision: number;
  vimEnabled: boolean;
  theme: FileViewTheme;
  /** Both count from 1. */
  onCursorChange: (cursor: { line: number; column: number }) => void;
  /** With null when there are no modes. */
  onVimModeChange: (mode: string | null) => void;
}

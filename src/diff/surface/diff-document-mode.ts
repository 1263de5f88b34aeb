import type { WorkspaceFileDragScope } from "../file-header/file-header-actions";
import type { FileHeaderActions } from "../file-header/file-header-actions";
import type { DiffLayout } from "../model/diff-look";
import type { ReviewActions } from "../reviews/review-actions";

/** What is not committed yet can be acted on. */
export interface WorkingDiffMode extends FileHeaderActions {
  kind: "working";
  reviewActions?: ReviewActions | undefined;
  /** Of a file to bring into view. One that is not there yet is waited for. */
  focusPath?: string | undefined;
  /** Another number asks for the same file again. */
  focusRequestId?: number | undefined;
  /** Told before a file is folded or unfolded. */
  onFilePress?: ((path: string) => void) | undefined;
  workspaceFileDragScope?: WorkspaceFileDragScope | undefined;
}

export type DiffDocumentMode = WorkingDiffMode | { kind: "commit" };

export interface DiffDisplayPreferences {
  layout: DiffLayout;
  wrapLines: boolean;
  codeFontSize: number;
  /** Empty for the device's own. */
  monoFontFamily: string;
}

export interface DiffCollapseState {
  /** In the order in which they were folded. */
  paths: readonly string[];
  onChange: (paths: string[]) => void;
}

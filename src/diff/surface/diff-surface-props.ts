/*
 * What a diff's owner hands to the surface that displays it: the owner holds the folded and
 * selected paths, and the surface asks for changes through callbacks.
 */
import type { CheckoutDiffFile } from "@/protocol/checkout-records";
import type { DiffPalette } from "../painting/diff-palette";
import type { DiffDisplayPreferences, DiffDocumentMode } from "./diff-document-mode";
import type { DiffPlace } from "./diff-place";

export interface DiffSurfaceProps {
  files: readonly CheckoutDiffFile[];
  collapsedFilePaths: ReadonlySet<string>;
  onToggleFile: (path: string) => void;
  selectedPath: string | null;
  onSelectPath: (path: string) => void;
  palette: DiffPalette;
  displayPreferences: DiffDisplayPreferences;
  mode: DiffDocumentMode;
  /** Room to scroll below the last file, for what lies over it. */
  contentInsetBottom?: number | undefined;
  /**
   * Mutable: the surface records the reader's scrolling in it.
   */
  keptPlace: DiffPlace;
}

import type { CheckoutDiffFile } from "@/protocol/checkout-records";
import type { DiffFileBody } from "./file-body";
import type { DiffDocumentLook } from "./diff-look";

/** One file in the document. All places count from the document's top. */
export interface DiffDocumentFile {
  readonly file: CheckoutDiffFile;
  readonly fileIndex: number;
  readonly path: string;
  readonly top: number;
  /** Below the file's header. */
  readonly bodyTop: number;
  readonly bottom: number;
  readonly isCollapsed: boolean;
  /** Null while it is folded. */
  readonly body: DiffFileBody | null;
}

/**
 * All files of a diff below each other, with a fixed place for each. It never changes: a later one holds the same records
 * for the files that are as they were and where they were, and the same bodies for those that have only moved.
 */
export interface DiffDocumentModel {
  readonly look: DiffDocumentLook;
  readonly files: readonly DiffDocumentFile[];
  /** The room above the first file, for comments of which no file is left. */
  readonly headHeight: number;
  readonly height: number;
}

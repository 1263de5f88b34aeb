import type { DiffTextMeasurer } from "./text-measurer";

export type DiffLayout = "unified" | "split";

export interface DiffTypography {
  family: string;
  size: number;
  lineHeight: number;
}

/** What the places of all lines depend on. */
export interface DiffDocumentLook {
  layout: DiffLayout;
  wrapLines: boolean;
  viewportWidth: number;
  typography: DiffTypography;
  measurer: DiffTextMeasurer;
  /** Shown in place of the lines of such a file. */
  labels: { binary: string; tooLarge: string };
}

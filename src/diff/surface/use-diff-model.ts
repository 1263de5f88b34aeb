/*
 * Derives the code's typography from the display preferences and gets the document model from a
 * builder in the workspace cache. The builder is asked for by everything that shapes the layout,
 * while files, folded paths and review actions go into each build.
 */
import { useTranslation } from "react-i18next";
import type { DiffDocumentModel } from "../model/diff-document";
import type { DiffTypography } from "../model/diff-look";
import type { DiffTextMeasurer } from "../model/text-measurer";
import type { DiffDisplayPreferences } from "./diff-document-mode";
import type { DiffSurfaceProps } from "./diff-surface-props";
import { useDiffWorkspaceCache } from "./diff-workspace-cache-provider";

export function resolveDiffTypography({ codeFontSize, monoFontFamily }: DiffDisplayPreferences): DiffTypography {
  // A name that is empty or all blanks falls back to the generic family.
  const family = monoFontFamily.trim() || "monospace";
  // Rounded to a whole number: a size of 13 gives 19.5, and so 20.
  return { family, size: codeFontSize, lineHeight: Math.round(codeFontSize * 1.5) };
}

/** The same document for as long as nothing in it has another place. Without a width there is none yet. */
export function useDiffModel(
  { files, collapsedFilePaths, displayPreferences, mode }: DiffSurfaceProps,
  viewportWidth: number,
  typography: DiffTypography,
  measurer: DiffTextMeasurer,
): DiffDocumentModel {
  const { t } = useTranslation();
  const { layout, wrapLines } = displayPreferences;
  const labels = { binary: t("workspace.git.diff.binaryFile"), tooLarge: t("workspace.git.diff.tooLarge") };
  // Review actions are passed in working mode only.
  return useDiffWorkspaceCache()
    .getBuilder({ layout, wrapLines, viewportWidth, typography, measurer, labels })
    .build({
      files: viewportWidth > 0 ? files : [],
      collapsedFilePaths,
      reviewActions: mode.kind === "working" ? mode.reviewActions : undefined,
    });
}

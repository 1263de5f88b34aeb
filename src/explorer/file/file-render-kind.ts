/*
 * Decides from a path's extension whether a text has a rendered form besides its source.
 */
import type { ExplorerFile } from "@/panels/workspace-files/explorer-file";

export function isRenderedMarkdownFile(path: string): boolean {
  // Case and surrounding spaces do not count, so "README.MD " is markdown too.
  return /\.(md|markdown)$/i.test(path.trim());
}

/** As what a text can be shown, besides its source. */
export function filePreviewRenderKind(path: string): "markdown" | "html" | null {
  if (isRenderedMarkdownFile(path)) return "markdown";
  // The "l" is optional: both "page.htm" and "page.html" match.
  return /\.html?$/i.test(path.trim()) ? "html" : null;
}

export function isRenderablePreview(preview: Pick<ExplorerFile, "kind"> | null, path: string): boolean {
  // A null preview gives false, since its kind is then undefined.
  return preview?.kind === "text" && filePreviewRenderKind(path) !== null;
}

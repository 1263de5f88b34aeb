/*
 * Shows source text read-only in the browser: the size decides between colours, plain text and a
 * notice.
 */
import { useMemo } from "react";
import { CodeViewFrame } from "../code/code-view-frame";
import { FileText } from "../code/file-text";
import { useFileViewTheme } from "../code/file-view-theme";
import { ExplorerNotice } from "../tree/explorer-notice";
import type { FileSourceViewProps } from "./file-source-view-props";
import { selectSourcePresentation } from "./source-presentation";

/** Shows a text that can't be edited here. */
export function FileSourceView({ content, size, tooLargeMessage, ...place }: FileSourceViewProps) {
  // Both hooks stand before the early return, since React needs them in the same order at each
  // render.
  const theme = useFileViewTheme();
  const text = useMemo(() => FileText.of(content), [content]);
  const presentation = selectSourcePresentation({ size, platform: "web" });
  if (presentation === "unsupported") return <ExplorerNotice testID="file-source-too-large" text={tooLargeMessage} />;
  // `place` carries the filename, the location and the navigation count on to the frame.
  return <CodeViewFrame {...place} text={text} theme={theme} hasColors={presentation === "highlighted"} />;
}

import { useLayoutEffect } from "react";
import { useStableEvent } from "@/ui/use-stable-event";
import type { DiffDocumentModel } from "../model/diff-document";
import type { WorkingDiffMode } from "./diff-document-mode";
import type { DiffSurfaceProps } from "./diff-surface-props";

/** Brings a file into view, once for each request: at once, or when it has come. */
export function useFocusRequest(
  { mode, keptPlace, collapsedFilePaths, onToggleFile }: DiffSurfaceProps,
  model: DiffDocumentModel,
  scrollTo: (top: number) => void,
): void {
  const serve = useStableEvent((request: string, path: string, { files }: DiffDocumentModel) => {
    const file = files.find((each) => each.path === path);
    if (!file || !keptPlace.serve(request)) return;
    if (collapsedFilePaths.has(path)) onToggleFile(path);
    scrollTo(file.top);
  });
  const { focusPath, focusRequestId }: Partial<WorkingDiffMode> = mode.kind === "working" ? mode : {};
  useLayoutEffect(() => {
    if (focusPath !== undefined) serve(`${focusRequestId ?? "initial"}:${focusPath}`, focusPath, model);
  }, [serve, focusPath, focusRequestId, model]);
}

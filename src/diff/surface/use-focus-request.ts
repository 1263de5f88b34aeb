import { useLayoutEffect } from "react";
import { useStableEvent } from "@/ui/use-stable-event";
import type { DiffDocumentModel } from "../model/diff-document";
import type { WorkingDiffMode } from "./diff-document-mode";
import { nameFocusRequest } from "./diff-place";
import type { DiffSurfaceProps } from "./diff-surface-props";

/** Brings a file into view, once for each request: at once, or when it has come. */
export function useFocusRequest(
  { mode, keptPlace, onToggleFile }: DiffSurfaceProps,
  model: DiffDocumentModel,
  scrollTo: (top: number) => void,
): void {
  const serve = useStableEvent((request: string, path: string, { files }: DiffDocumentModel) => {
    const file = files.find((each) => each.path === path);
    if (!file || keptPlace.hasServed(request)) return;
    // Only once it is open: a folded file close to the document's end can't come to the top.
    if (file.isCollapsed) return onToggleFile(path);
    keptPlace.serve(request);
    scrollTo(file.top);
  });
  const { focusPath, focusRequestId }: Partial<WorkingDiffMode> = mode.kind === "working" ? mode : {};
  useLayoutEffect(() => {
    if (focusPath !== undefined) serve(nameFocusRequest(focusPath, focusRequestId), focusPath, model);
  }, [serve, focusPath, focusRequestId, model]);
}

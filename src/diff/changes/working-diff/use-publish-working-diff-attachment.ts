import { useEffect, useRef } from "react";
import {
  buildWorkspaceAttachmentScopeKey,
  type WorkspaceAttachmentPlace,
} from "@/session/workspace-attachments/scope-key";
import type { ReviewWorkspaceAttachment } from "@/session/reviews/build-review-attachment";
import { shownReviews } from "./shown-reviews";

interface Props extends WorkspaceAttachmentPlace {
  attachment: ReviewWorkspaceAttachment | null;
  enabled: boolean;
}

/** Offers the comments on this view's diff to the composers of its workspace, as long as the view is there. */
export function usePublishWorkingDiffAttachment({ attachment, enabled, ...place }: Props): void {
  const scopeKey = buildWorkspaceAttachmentScopeKey(place);
  const hide = useRef<() => void>(undefined);
  useEffect(() => {
    const hidePrevious = hide.current;
    hide.current = enabled && attachment ? shownReviews.show(scopeKey, attachment) : undefined;
    hidePrevious?.();
  }, [scopeKey, attachment, enabled]);
  useEffect(
    () => () => {
      hide.current?.();
      hide.current = undefined;
    },
    [],
  );
}

import { useEffect } from "react";
import type { AttachmentMetadata } from "@/session/attachment-metadata";
import { useAttachmentPreviewUrl } from "@/session/attachments/use-attachment-preview-url";
import { ImageLightbox } from "@/ui/image-viewer/image-lightbox";
import type { Size } from "@/ui/image-viewer/viewport-geometry";
import { useRetainedPanelActive } from "@/ui/retained-panel";
import { useStableEvent } from "@/ui/use-stable-event";

export type AttachmentLightboxSource =
  | { type: "attachment"; metadata: AttachmentMetadata }
  /** Of the size only the proportions count. */
  | { type: "uri"; uri: string; contentSize?: Size };

interface Props {
  /** Null while it is closed. */
  source: AttachmentLightboxSource | null;
  onClose: () => void;
}

/** One image over the whole window, from wherever it comes. */
export function AttachmentLightbox({ source, onClose }: Props) {
  const stored = useAttachmentPreviewUrl(source?.type === "attachment" ? source.metadata : null);
  // It must not cover another conversation, to which a notification may have led.
  const isInSight = useRetainedPanelActive();
  const isLeft = source !== null && !isInSight;
  const leave = useStableEvent(onClose);
  useEffect(() => {
    if (isLeft) leave();
  }, [isLeft, leave]);
  if (!source || isLeft) return null;
  if (source.type === "attachment") return <ImageLightbox key={source.metadata.id} uri={stored} onClose={onClose} />;
  return <ImageLightbox uri={source.uri} contentSize={source.contentSize} onClose={onClose} />;
}

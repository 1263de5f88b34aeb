import { useEffect, useEffectEvent, useState } from "react";
import type { AttachmentMetadata } from "../attachment-metadata";
import { releaseAttachmentPreviewUrl, resolveAttachmentPreviewUrl } from "./attachment-store";

/** Where an image that is kept on this device can be shown from, as soon as that is known. */
export function useAttachmentPreviewUrl(metadata: AttachmentMetadata | null | undefined): string | undefined {
  const [preview, setPreview] = useState<{ key: string; url: string }>();
  const getMetadata = useEffectEvent(() => metadata);
  const key = metadata && [metadata.id, metadata.storageType, metadata.storageKey, metadata.mimeType].join(":");
  useEffect(() => {
    const attachment = getMetadata();
    if (!key || !attachment) return;
    let isCurrent = true;
    let shown: string | undefined;
    resolveAttachmentPreviewUrl(attachment).then(
      (url) => {
        if (!isCurrent) return releaseAttachmentPreviewUrl({ attachment, url });
        shown = url;
        setPreview({ key, url });
      },
      (error: unknown) =>
        console.error("[attachments] Failed to resolve preview URL", { attachmentId: attachment.id, error }),
    );
    return () => {
      isCurrent = false;
      if (!shown) return;
      releaseAttachmentPreviewUrl({ attachment, url: shown });
      // The same image may be asked for again.
      setPreview(undefined);
    };
  }, [key]);
  return preview?.key === key ? preview?.url : undefined;
}

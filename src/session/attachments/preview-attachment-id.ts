import { hashText } from "@/base/hash-text";

interface PreviewContent {
  mimeType: string;
  contentLength: number;
  contentKey: string;
  path?: string;
  size?: number;
  modifiedAt?: string;
}

/** The same for equal content, and fit for a file's name. */
export function createPreviewAttachmentId(content: PreviewContent): string {
  const { mimeType, contentLength, contentKey, path, size, modifiedAt } = content;
  return `preview_${hashText(JSON.stringify([mimeType, contentLength, contentKey, path, size, modifiedAt]))}`;
}

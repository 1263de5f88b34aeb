import { safeDecodeURIComponent } from "../links/file-link-grammar";

/** Tells texts of any length apart: 53 bits, and the length. */
export function hashText(text: string): string {
  let a = 0xdeadbeef;
  let b = 0x41c6ce57;
  for (let index = 0; index < text.length; index += 1) {
    const unit = text.charCodeAt(index);
    a = Math.imul(a ^ unit, 2_654_435_761);
    b = Math.imul(b ^ unit, 1_597_334_677);
  }
  a = Math.imul(a ^ (a >>> 16), 2_246_822_507) ^ Math.imul(b ^ (b >>> 13), 3_266_489_909);
  b = Math.imul(b ^ (b >>> 16), 2_246_822_507) ^ Math.imul(a ^ (a >>> 13), 3_266_489_909);
  return `${text.length.toString(36)}-${(4_294_967_296 * (2_097_151 & b) + (a >>> 0)).toString(36)}`;
}

/** The same for a source and its escaped form. An image within its address does not stay in memory for the sake of one. */
export function createImageSourceCacheKey(source: string): string {
  return /^data:/i.test(source) ? `data:${hashText(source)}` : safeDecodeURIComponent(source);
}

export interface ImageDataUrl {
  mimeType: string;
  base64: string;
  /** The same for equal images. */
  cacheKey: string;
}

/** Null for all else, also for an image that is not written in base64. */
export function parseImageDataUrl(source: string): ImageDataUrl | null {
  const [head, mimeType] = /^\s*data:(image\/[^;,\s]+)(?:;[^;,\s]+)*;base64,/i.exec(source) ?? [];
  if (!head || !mimeType) return null;
  const base64 = source.slice(head.length).trim();
  return { mimeType: mimeType.toLowerCase(), base64, cacheKey: `data-image:${mimeType}:${hashText(base64)}` };
}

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

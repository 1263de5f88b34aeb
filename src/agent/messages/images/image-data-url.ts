import { hashText } from "@/base/hash-text";
import { safeDecodeURIComponent } from "../links/file-link-grammar";

/**
 * The same key for a source and its percent-escaped form. A data URL is hashed, since the key would otherwise keep
 * the whole image in memory.
 */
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

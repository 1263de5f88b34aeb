/*
 * Remembers in memory how large images were, so that the next showing knows the shape before
 * anything has loaded. Each size is written under an exact key for the place and under an alias
 * made from the text alone; a lookup tries them in that order. Both functions get their keys from
 * the same helper, which keeps writing and reading in step.
 */
import { LRUCache } from "@/base/lru-cache";
import { createImageSourceCacheKey } from "./image-data-url";
import { resolveAssistantImageSource } from "./image-source";

export interface AssistantImageMetadata {
  width: number;
  height: number;
  aspectRatio: number;
}

interface ImagePlace {
  source: string;
  workspaceRoot?: string;
  serverId?: string;
}

const CAPACITY = 500;
const known = new LRUCache<string, AssistantImageMetadata>(CAPACITY);

/** The second finds an image for code that knows only what the text says. */
function getKeys({ source, workspaceRoot, serverId }: ImagePlace): string[] {
  // A blank source has no keys, so a lookup gives null and a size is returned but not kept.
  if (!source.trim()) return [];
  const resolution = resolveAssistantImageSource({ source, workspaceRoot });
  const alias = `source:${createImageSourceCacheKey(source)}`;
  if (!resolution) return [alias];
  if (resolution.kind === "direct") return [`direct:${createImageSourceCacheKey(resolution.uri)}`, alias];
  // Source "a%20b.png" in "/w" on "s1" gives "file:s1:/w:a b.png" and "source:a b.png". The alias
  // names no workspace, so the last image stored under the same text holds it.
  return [`file:${serverId || "unknown-server"}:${resolution.cwd}:${resolution.path}`, alias];
}

export function getAssistantImageMetadata(place: ImagePlace): AssistantImageMetadata | null {
  for (const key of getKeys(place)) {
    const found = known.get(key);
    if (found) return found;
  }
  return null;
}

/**
 * Refuses NaN, infinity, zero and negative numbers, so the ratio is never a division by zero.
 */
const isLength = (length: number) => Number.isFinite(length) && length > 0;

/** Remembers the size of an image that was shown; null for a size that none can have. */
export function setAssistantImageMetadata(
  place: ImagePlace,
  { width, height }: { width: number; height: number },
): AssistantImageMetadata | null {
  if (!isLength(width) || !isLength(height)) return null;
  const metadata = { width, height, aspectRatio: width / height };
  for (const key of getKeys(place)) known.set(key, metadata);
  return metadata;
}

export const MIN_IMAGE_HEIGHT = 160;

import { LRUCache } from "@/base/lru-cache";
import { MAX_CONTENT_WIDTH } from "@/ui/layout";
import { createImageSourceCacheKey } from "./image-data-url";
import { parseAssistantImageMarkdown } from "./image-markdown";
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
let known = new LRUCache<string, AssistantImageMetadata>(CAPACITY);

/** The second finds an image for those who know only what the text says. */
function getKeys({ source, workspaceRoot, serverId }: ImagePlace): string[] {
  if (!source.trim()) return [];
  const resolution = resolveAssistantImageSource({ source, workspaceRoot });
  const alias = `source:${createImageSourceCacheKey(source)}`;
  if (!resolution) return [alias];
  if (resolution.kind === "direct") return [`direct:${createImageSourceCacheKey(resolution.uri)}`, alias];
  return [`file:${serverId || "unknown-server"}:${resolution.cwd}:${resolution.path}`, alias];
}

export function getAssistantImageMetadata(place: ImagePlace): AssistantImageMetadata | null {
  for (const key of getKeys(place)) {
    const found = known.get(key);
    if (found) return found;
  }
  return null;
}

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

export function clearAssistantImageMetadataCache(): void {
  known = new LRUCache(CAPACITY);
}

export const MIN_IMAGE_HEIGHT = 160;

/** How high a text with images will be; null while none of them has been seen. */
export function estimateAssistantMessageHeightFromCache(text: string): number | null {
  const { sources, hasNonImageText } = parseAssistantImageMarkdown(text);
  const sizes = sources.map((source) => getAssistantImageMetadata({ source })).filter((size) => size !== null);
  if (sizes.length === 0) return null;
  const heights = sizes.map(({ aspectRatio }) =>
    Math.max(MIN_IMAGE_HEIGHT, Math.round((MAX_CONTENT_WIDTH - 8) / aspectRatio)),
  );
  const sum = heights.reduce((total, height) => total + height + 24, hasNonImageText ? 96 : 40);
  return Math.max(220, sum);
}

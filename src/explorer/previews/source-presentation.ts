import { isWeb } from "@/device/platform";

export type SourcePlatform = "web" | "native";

/** "plain" is text without colours. */
export type SourcePresentation = "highlighted" | "plain" | "unsupported";

const KIB = 1024;
const MIB = 1024 * KIB;

/**
 * The largest sizes, in bytes, of texts that get colours ("highlighted"), and of files that are read and shown at all
 * ("plain"), images included.
 */
export const SOURCE_PRESENTATION_BUDGETS: Record<SourcePlatform, { highlighted: number; plain: number }> = {
  web: { highlighted: MIB, plain: 20 * MIB },
  native: { highlighted: 256 * KIB, plain: 10 * MIB },
};

/** What the running app can show. */
export const sourcePlatform: SourcePlatform = isWeb ? "web" : "native";

export function selectSourcePresentation({
  size,
  platform,
}: {
  size: number;
  platform: SourcePlatform;
}): SourcePresentation {
  const { highlighted, plain } = SOURCE_PRESENTATION_BUDGETS[platform];
  if (size > plain) return "unsupported";
  return size > highlighted ? "plain" : "highlighted";
}

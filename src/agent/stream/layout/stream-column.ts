import { MAX_CONTENT_WIDTH } from "@/ui/layout";
import { SPACING } from "@/ui/theme/scales";

/** Everything in a conversation stands in one column, in the middle of whatever holds it. */
export const streamColumn = {
  width: "100%",
  maxWidth: MAX_CONTENT_WIDTH,
  marginHorizontal: "auto",
  paddingHorizontal: SPACING[2],
} as const;

import { useInsertionEffect, type CSSProperties } from "react";
import { useUnistyles } from "react-native-unistyles";
import type { LabelShimmerProps } from "./label-shimmer-props";

const styleId = "ruvak-toolcall-shimmer-keyframes";

/**
 * The light is the middle of an image three times as wide as the row. It goes from just before the row to just behind
 * it, so nothing has to be measured. Whoever wants less motion sees none.
 */
function ensureWebToolCallShimmerKeyframes(): void {
  if (document.getElementById(styleId)) return;
  const style = document.createElement("style");
  style.id = styleId;
  style.textContent = `@media (prefers-reduced-motion: no-preference) {
    @keyframes ruvak-toolcall-shimmer {
      from { background-position: calc(75% - 60px) 0; }
      to { background-position: calc(25% + 60px) 0; }
    }
  }`;
  document.head.append(style);
}

const HALF_PEAK = "clamp(21px, 4%, 60px)";

const overlay: CSSProperties = {
  position: "absolute",
  inset: 0,
  display: "flex",
  pointerEvents: "none",
  userSelect: "none",
  // Where no animation moves it, the light waits outside.
  backgroundPosition: "calc(75% - 60px) 0",
  backgroundSize: "300% 100%",
  backgroundRepeat: "no-repeat",
  backgroundClip: "text",
  WebkitBackgroundClip: "text",
};

/** A light that wanders over the texts that lie below it. */
export function LabelShimmer({ seconds, renderTexts }: LabelShimmerProps) {
  const { colors, spacing } = useUnistyles().theme;
  useInsertionEffect(ensureWebToolCallShimmerKeyframes);
  return (
    <div
      aria-hidden
      style={{
        ...overlay,
        gap: spacing[2],
        backgroundImage: `linear-gradient(90deg, transparent calc(50% - ${HALF_PEAK}), ${colors.foreground} 50%, transparent calc(50% + ${HALF_PEAK}))`,
        animation: `ruvak-toolcall-shimmer ${seconds}s linear infinite`,
      }}
    >
      {renderTexts("transparent")}
    </div>
  );
}

import { useInsertionEffect, type CSSProperties } from "react";
import { useUnistyles } from "react-native-unistyles";
import type { LabelShimmerProps } from "./label-shimmer-props";

const styleId = "ruvak-toolcall-shimmer-keyframes";
/** From just before the row to just behind it. */
const [before, behind] = ["translateX(calc(-50% - 60px))", "translateX(calc(50% + 60px))"];

/**
 * A bright copy of the row's texts is seen through a window that moves across the row. The texts move the other way
 * within it, so that they seem to stand still. Browsers move both without painting again, and nothing has to be
 * measured. With reduced motion there is no light.
 */
function ensureWebToolCallShimmerKeyframes(): void {
  if (document.getElementById(styleId)) return;
  const style = document.createElement("style");
  style.id = styleId;
  style.textContent = `@media (prefers-reduced-motion: no-preference) {
    @keyframes ruvak-toolcall-shimmer { from { transform: ${before} } to { transform: ${behind} } }
    @keyframes ruvak-toolcall-shimmer-texts { from { transform: ${behind} } to { transform: ${before} } }
  }`;
  document.head.append(style);
}

const HALF_PEAK = "clamp(21px, 12%, 60px)";
const light = `linear-gradient(90deg, transparent calc(50% - ${HALF_PEAK}), black 50%, transparent calc(50% + ${HALF_PEAK}))`;

const overlay: CSSProperties = {
  position: "absolute",
  inset: 0,
  overflow: "hidden",
  pointerEvents: "none",
  userSelect: "none",
};
// Where no animation moves it, the window waits outside.
const seenThrough: CSSProperties = { position: "absolute", inset: 0, maskImage: light, transform: before };
const texts: CSSProperties = { position: "absolute", inset: 0, display: "flex", transform: behind };

/** A light that wanders over the texts that lie below it. */
export function LabelShimmer({ seconds, renderTexts }: LabelShimmerProps) {
  const { colors, spacing } = useUnistyles().theme;
  useInsertionEffect(ensureWebToolCallShimmerKeyframes);
  const timing = `${seconds}s linear infinite`;
  return (
    <div aria-hidden style={overlay}>
      <div style={{ ...seenThrough, animation: `ruvak-toolcall-shimmer ${timing}` }}>
        <div style={{ ...texts, gap: spacing[2], animation: `ruvak-toolcall-shimmer-texts ${timing}` }}>
          {renderTexts(colors.foreground)}
        </div>
      </div>
    </div>
  );
}

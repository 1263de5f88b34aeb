/*
 * Paints a moving gradient and cuts it to the logo's shape with a CSS mask, so a single div does
 * the work. The keyframes cannot be written inline, so an insertion effect puts them in the
 * document head, and the inline animation finds them by name.
 */
import { useInsertionEffect } from "react";
import { useUnistyles } from "react-native-unistyles";
import { RUVAK_LOGO_OUTLINE, RUVAK_LOGO_SIZE } from "@/ui/ruvak-logo-outline";
import { BAND_WIDTH, LOGO_BOX, SWEEP_MS } from "./logo-shimmer-box";

const styleId = "ruvak-splash-shimmer-keyframes";
/**
 * 96 + 120 = 216, so the background travels from -216px to 216px.
 */
const end = LOGO_BOX + BAND_WIDTH;

/** With reduced motion the logo stands still. */
function ensureWebSplashShimmerKeyframes(): void {
  // The effect has no dependency list and runs again after renders; the id keeps it to one style
  // element.
  if (document.getElementById(styleId)) return;
  const style = document.createElement("style");
  style.id = styleId;
  // The keyframes exist only inside the media query. With reduced motion the animation's name
  // matches nothing, and the gradient rests.
  style.textContent = `@media (prefers-reduced-motion: no-preference) {
    @keyframes ruvak-splash-shimmer { from { background-position: -${end}px 0; } to { background-position: ${end}px 0; } }
  }`;
  document.head.append(style);
}

const size = `0 0 ${RUVAK_LOGO_SIZE} ${RUVAK_LOGO_SIZE}`;
const outline = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${size}"><path d="${RUVAK_LOGO_OUTLINE}"/></svg>`;
/**
 * Encoding is needed because the SVG has double quotes of its own, which would end the quoted url
 * early.
 */
const mask = `url("data:image/svg+xml,${encodeURIComponent(outline)}") center / contain no-repeat`;

/** The logo, with a light that wanders over it. */
export function LogoShimmer() {
  // The dim shade is built from this colour, which must begin as "#rrggbb": seven characters are
  // kept and "88" is added, an opacity of about 53 percent.
  const { foreground } = useUnistyles().theme.colors;
  useInsertionEffect(ensureWebSplashShimmerKeyframes);
  // A plugin may have given it an opacity already.
  const dim = `${foreground.slice(0, 7)}88`;
  return (
    <div
      style={{
        width: LOGO_BOX,
        height: LOGO_BOX,
        mask,
        background: `linear-gradient(90deg, ${foreground}, ${dim} 40%, ${foreground} 50%, ${dim} 60%, ${foreground})`,
        backgroundSize: `${LOGO_BOX + 2 * BAND_WIDTH}px ${LOGO_BOX}px`,
        animation: `ruvak-splash-shimmer ${SWEEP_MS}ms linear infinite`,
      }}
    />
  );
}

/** The measures of the controls below a composer's field. */
export const COMPOSER_TOOLBAR_GEOMETRY = {
  controlSize: 28,
  controlGap: 4,
  iconLabelGap: 4,
  labelPadding: 8,
  caretSize: 14,
};

/** How much the controls say, from everything to icons alone. */
export type ComposerControlDensity = "full" | "condensed" | "tight";

export interface ComposerControlPresentation {
  showCarets: boolean;
  showThinkingLabel: boolean;
  showModeLabel: boolean;
  /** All switches stand behind one button. */
  aggregateFeatures: boolean;
}

/** Which controls there are. */
export interface ComposerControlInventory {
  hasModel: boolean;
  hasThinking: boolean;
  hasMode: boolean;
  features: readonly ({ type: "toggle" } | { type: "select"; label: string })[];
  fontScale: number;
}

/**
 * The controls show more again only when there is this much more room than that takes. Otherwise they would flicker
 * at a width between the two forms.
 */
const MARGIN = 12;
const LETTER = 7;

export function resolveComposerControlPresentation(density: ComposerControlDensity): ComposerControlPresentation {
  const isFull = density === "full";
  return {
    showCarets: isFull,
    showThinkingLabel: isFull,
    showModeLabel: density !== "tight",
    aggregateFeatures: !isFull,
  };
}

/** What the texts of "full" and of "condensed" take, roughly. */
function estimateWidths({ hasModel, hasThinking, hasMode, features, fontScale }: ComposerControlInventory) {
  const { controlSize, controlGap, iconLabelGap, labelPadding } = COMPOSER_TOOLBAR_GEOMETRY;
  const scale = Number.isFinite(fontScale) ? Math.max(1, fontScale) : 1;
  const featureWidths = features.map((feature) =>
    feature.type === "toggle"
      ? controlSize
      : controlSize + iconLabelGap + 2 * labelPadding + LETTER * scale * Array.from(feature.label).length,
  );
  const sum = (widths: (number | false)[]) => {
    const shown = widths.filter((width) => width !== false);
    return shown.reduce((total, width) => total + width, 0) + controlGap * Math.max(0, shown.length - 1);
  };
  return {
    full: sum([
      hasModel && 50 + 70 * scale,
      hasThinking && 54 + 48 * scale,
      hasMode && 54 + 96 * scale,
      ...featureWidths,
    ]),
    condensed: sum([
      hasModel && 36 + 60 * scale,
      hasThinking && controlSize,
      hasMode && 36 + 96 * scale,
      features.length > 0 && controlSize,
    ]),
  };
}

export function resolveComposerControlDensity({
  availableWidth,
  currentDensity,
  controls,
}: {
  availableWidth: number;
  currentDensity: ComposerControlDensity;
  controls: ComposerControlInventory;
}): ComposerControlDensity {
  const { full, condensed } = estimateWidths(controls);
  const isFull = currentDensity === "full";
  if (availableWidth >= (isFull ? full - MARGIN : full + MARGIN)) return "full";
  const margin = { full: 0, condensed: -MARGIN, tight: MARGIN }[currentDensity];
  return availableWidth >= condensed + margin ? "condensed" : "tight";
}

/** How a composer's frame stands in the window, in this very moment of the keyboard's motion. */
export interface ComposerGeometry {
  height: number;
  /** What the layout keeps free at the bottom. */
  bottomInset: number;
  keyboardShift: number;
  centered: boolean;
}

export interface ComposerSizing {
  /** The height that the composer may take. */
  capacity: number;
}

/** One line of text, and the buttons below it. */
const LEAST_CAPACITY = 96;

/**
 * The keyboard moves the composer without making its frame smaller, so what rises has to fit into what is left. A
 * centred composer grows both ways, and therefore loses twice what the keyboard covers.
 */
export function updateComposerCapacity(before: ComposerSizing | null, geometry: ComposerGeometry): ComposerSizing {
  "worklet";
  const { height, bottomInset, keyboardShift, centered } = geometry;
  const left = centered ? height - bottomInset - 2 * keyboardShift : height - keyboardShift;
  const capacity = Math.max(LEAST_CAPACITY, left);
  return before?.capacity === capacity ? before : { capacity };
}

/** Measures code in one font and size, always with the same results: another font has another measurer. */
export interface DiffTextMeasurer {
  /** The width of a text in one line, shaped as it is painted. */
  measure: (text: string) => number;
  /** The width of each printable ASCII character, or null in a font where they differ. */
  characterWidth: number | null;
  /** Of a single character as readers see it, however many code units that has. Cheap when it comes again. */
  measureCluster: (cluster: string) => number;
}

/** Fonts for code may draw these as one sign, which need not be as wide as its characters. */
const operators = ["===", "==", "!==", "!=", "=>", "<=", ">=", "->", "::", "++", "--"];
/**
 * Tells whether a font's characters are all equally wide. It holds the letters whose widths differ most in other
 * fonts, and the signs above. They are measured as one text, since each measurement takes time.
 */
const sample = ["iljt.,|'fr1", ...operators].join(" ");
/** So often, since a single letter's width may be rounded. */
const REPEATED = 8;

export function createDiffTextMeasurer(measure: (text: string) => number): DiffTextMeasurer {
  const width = measure("M".repeat(REPEATED)) / REPEATED;
  const isEven = Math.abs(measure(sample) / sample.length - width) < 0.001;
  const clusters = new Map<string, number>();
  return {
    measure,
    characterWidth: isEven ? width : null,
    measureCluster(cluster) {
      let known = clusters.get(cluster);
      if (known === undefined) clusters.set(cluster, (known = measure(cluster)));
      return known;
    },
  };
}

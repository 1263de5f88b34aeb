/** Null in a browser that cannot tell where a character as readers see it ends. */
export const graphemeSegmenter: Pick<Intl.Segmenter, "segment"> | null =
  "Segmenter" in Intl ? new Intl.Segmenter() : null;

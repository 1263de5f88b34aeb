import { Segmenter } from "unicode-segmenter/intl-adapter";

/** The phone's engine has none of its own. */
export const graphemeSegmenter: Pick<Intl.Segmenter, "segment"> | null = new Segmenter();

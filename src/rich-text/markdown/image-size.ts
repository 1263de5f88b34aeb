export interface ImageSize {
  width: number;
  height: number;
}

/** As high as a line of text, until more is known. */
const UNKNOWN_SIZE: ImageSize = { width: 18, height: 18 };
/** A drawing need not have a size of its own. Browsers then say 0 by 0, and show it like this. */
const SIZELESS: ImageSize = { width: 300, height: 150 };

interface ImageSizes {
  /** What the text asks for. */
  explicit: Partial<ImageSize>;
  /** The image's own, once it is known. */
  natural: ImageSize | null;
}

/** One explicit side keeps the image's own proportions; before they are known, it is a square. */
export function resolveInlineImageSize({ explicit: { width, height }, natural }: ImageSizes): ImageSize {
  if (width && height) return { width, height };
  const own = natural ? (natural.width && natural.height ? natural : SIZELESS) : UNKNOWN_SIZE;
  const proportion = own.width / own.height;
  if (width) return { width, height: width / proportion };
  if (height) return { width: height * proportion, height };
  return own;
}

const MAX_FLOW_HEIGHT = 18;

/** An image beside a text is no higher than its line. */
export function scaleToFlow({ width, height }: ImageSize): ImageSize {
  const scale = Math.min(1, MAX_FLOW_HEIGHT / height);
  return { width: Math.round(width * scale), height: Math.round(height * scale) };
}

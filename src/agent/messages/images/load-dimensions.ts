interface Size {
  width: number;
  height: number;
}

export interface LoadedImage {
  /** What a phone says of the image. */
  source?: Partial<Size>;
  /** On a page, the element that loaded it. */
  target?: { naturalWidth?: number; naturalHeight?: number } | null;
}

interface Load<Rendered> extends LoadedImage {
  renderedImage: Rendered;
  renderedDimensions: (image: Rendered) => Partial<Size> | null;
}

function asSize(size: Partial<Size> | null | undefined): Size | null {
  const { width = 0, height = 0 } = size ?? {};
  return width > 0 && height > 0 ? { width, height } : null;
}

/** The size of an image that has loaded, from the first source that knows it. */
export function resolveAssistantImageLoadDimensions<Rendered>(load: Load<Rendered>): Size | null {
  const { source, target, renderedImage, renderedDimensions } = load;
  return (
    asSize(source) ??
    asSize({ width: target?.naturalWidth, height: target?.naturalHeight }) ??
    asSize(renderedDimensions(renderedImage))
  );
}

export interface Size {
  width: number;
  height: number;
}

export interface Point {
  x: number;
  y: number;
}

/** How content lies in its viewport: zoomed from the size that fits, and moved from the middle. */
export interface ViewportTransform extends Point {
  scale: number;
}

export const FIT_TRANSFORM: ViewportTransform = { scale: 1, x: 0, y: 0 };

export interface ViewportFit {
  /** Stays free on every side. */
  padding?: number;
  maxWidth?: number;
  maxHeight?: number;
}

export interface ScaleLimits {
  minScale: number;
  maxScale: number;
}

/** What all steps of a gesture have in common. */
export interface Viewport {
  /** The content's size at scale 1. */
  fittedContent: Size;
  viewport: Size;
  limits: ScaleLimits;
}

// Gestures call these on the UI side too.

/** As large as the viewport allows, also beyond the content's own size. */
export function fitContentSize(content: Size, viewport: Size, fit: ViewportFit = {}): Size {
  "worklet";
  const { padding = 0, maxWidth = Infinity, maxHeight = Infinity } = fit;
  const width = Math.max(0, Math.min(viewport.width - 2 * padding, maxWidth));
  const height = Math.max(0, Math.min(viewport.height - 2 * padding, maxHeight));
  const ratio = Math.min(width / content.width, height / content.height);
  return { width: content.width * ratio, height: content.height * ratio };
}

function clampScale(scale: number, { minScale, maxScale }: ScaleLimits): number {
  "worklet";
  return Math.min(maxScale, Math.max(minScale, scale));
}

/** Content no larger than the viewport stays in the middle; a larger one moves until its edge meets the viewport's. */
function clampOffset(offset: number, contentLength: number, viewportLength: number): number {
  "worklet";
  const bound = Math.max(0, (contentLength - viewportLength) / 2);
  return bound === 0 ? 0 : Math.min(bound, Math.max(-bound, offset));
}

export function clampTransform(
  transform: ViewportTransform,
  { fittedContent, viewport, limits }: Viewport,
): ViewportTransform {
  "worklet";
  const scale = clampScale(transform.scale, limits);
  return {
    scale,
    x: clampOffset(transform.x, fittedContent.width * scale, viewport.width),
    y: clampOffset(transform.y, fittedContent.height * scale, viewport.height),
  };
}

interface Zoom extends Viewport {
  transform: ViewportTransform;
  /** The scale to zoom to. */
  scale: number;
  /** From the viewport's upper left corner. What lies here now goes to `movedTo`, or stays. */
  focalPoint: Point;
  movedTo?: Point;
}

export function zoomContentAtPoint({
  transform,
  scale: wanted,
  focalPoint,
  movedTo = focalPoint,
  ...place
}: Zoom): ViewportTransform {
  "worklet";
  const scale = clampScale(wanted, place.limits);
  const growth = scale / transform.scale;
  const centerX = place.viewport.width / 2;
  const centerY = place.viewport.height / 2;
  const x = movedTo.x - centerX - (focalPoint.x - centerX - transform.x) * growth;
  const y = movedTo.y - centerY - (focalPoint.y - centerY - transform.y) * growth;
  return clampTransform({ scale, x, y }, place);
}

interface Pan extends Viewport {
  transform: ViewportTransform;
  delta: Point;
}

export function panContent({ transform, delta, ...place }: Pan): ViewportTransform {
  "worklet";
  return clampTransform({ scale: transform.scale, x: transform.x + delta.x, y: transform.y + delta.y }, place);
}

/** With one finger left, its place counts as the middle of both for a moment, and the content would jump there. */
export function isActivePinchUpdate(activeTouches: number, reportedPointers: number): boolean {
  "worklet";
  return activeTouches >= 2 && reportedPointers >= 2;
}

interface PointOnContent {
  point: Point;
  transform: ViewportTransform;
  fittedContent: Size;
  viewport: Size;
}

/** The edges belong to the content. */
export function isPointInsideTransformedContent(place: PointOnContent): boolean {
  "worklet";
  const { point, transform, fittedContent, viewport } = place;
  const { scale, x, y } = transform;
  return (
    Math.abs(point.x - viewport.width / 2 - x) <= (fittedContent.width * scale) / 2 &&
    Math.abs(point.y - viewport.height / 2 - y) <= (fittedContent.height * scale) / 2
  );
}

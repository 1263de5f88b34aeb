/*
 * Checks the geometry with numbers that can be worked out by hand. The cases share a 400 by 400
 * viewport and content of 100 by 50, which fits at 400 by 200.
 */
import { expect, test } from "vitest";
import {
  clampTransform,
  FIT_TRANSFORM,
  fitContentSize,
  isPointInsideTransformedContent,
  zoomContentAtPoint,
} from "./viewport-geometry";

const place = {
  viewport: { width: 400, height: 400 },
  fittedContent: fitContentSize({ width: 100, height: 50 }, { width: 400, height: 400 }),
  limits: { minScale: 1, maxScale: 8 },
};

test("content fits as large as it can, within what the viewport allows", () => {
  expect(place.fittedContent).toEqual({ width: 400, height: 200 });
  const photo = { width: 4000, height: 3000 };
  // Padding leaves 1168 by 868, and maxHeight cuts the height to 640. The height is the tighter
  // side, so the width is 4000 * 640 / 3000, about 853.3, hence the rounding.
  const { width, height } = fitContentSize(photo, { width: 1200, height: 900 }, { padding: 16, maxHeight: 640 });
  expect([Math.round(width), height]).toEqual([853, 640]);
});

test("what lies under the pointer stays there, as far as the edges allow", () => {
  const focalPoint = { x: 300, y: 200 };
  const zoomed = zoomContentAtPoint({ ...place, transform: FIT_TRANSFORM, scale: 2, focalPoint });
  // The point is 100 right of the middle, so x = 100 - 100 * 2 = -100. Vertically the content now
  // just fills the viewport, which leaves no room to move.
  expect(zoomed).toEqual({ scale: 2, x: -100, y: 0 });
  const both = { ...place, transform: zoomed, scale: 2, focalPoint, movedTo: { x: 320, y: 200 } };
  expect(zoomContentAtPoint(both)).toEqual({ scale: 2, x: -80, y: 0 });
  expect(clampTransform({ scale: 2, x: 500, y: 30 }, place)).toEqual({ scale: 2, x: 200, y: 0 });
  expect(zoomContentAtPoint({ ...place, transform: zoomed, scale: 20, focalPoint }).scale).toBe(8);
});

test.each([
  [{ x: 200, y: 300 }, true],
  [{ x: 200, y: 301 }, false],
])("the point %j lies on the content: %s", (point, isInside) => {
  expect(isPointInsideTransformedContent({ ...place, point, transform: FIT_TRANSFORM })).toBe(isInside);
});

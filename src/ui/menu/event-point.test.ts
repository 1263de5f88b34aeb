/*
 * Checks which coordinates win: those of a native event before the event's own, page before client
 * ones, and either pair only when both are numbers.
 */
import { expect, test } from "vitest";
import { coerceEventPoint } from "./event-point";

test.each([
  [
    { nativeEvent: { pageX: 1, pageY: 2, clientX: 9, clientY: 9 }, pageX: 8, pageY: 8 },
    { pageX: 1, pageY: 2 },
  ],
  [
    { nativeEvent: null, clientX: 3, clientY: 4 },
    { pageX: 3, pageY: 4 },
  ],
  [
    { pageX: 1, clientX: 3, clientY: 4 },
    { pageX: 3, pageY: 4 },
  ],
  [{ pageX: "1", pageY: "2" }, undefined],
  [null, undefined],
])("%o is at %o", (event, point) => {
  expect(coerceEventPoint(event)).toEqual(point);
});

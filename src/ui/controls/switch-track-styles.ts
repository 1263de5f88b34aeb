/*
 * Derives the shapes of a switch's track and thumb from one geometry, and sets the travel time,
 * for the native and the web track alike.
 */
import { switchGeometry } from "./control-geometry";

const { trackWidth, trackHeight, thumbSize } = switchGeometry;

/**
 * Equal padding centres the thumb: a height of 20 and a thumb of 16 would leave 2.
 */
export const trackShape = {
  width: trackWidth,
  height: trackHeight,
  borderRadius: trackHeight / 2,
  padding: (trackHeight - thumbSize) / 2,
};

export const thumbShape = {
  width: thumbSize,
  height: thumbSize,
  borderRadius: thumbSize / 2,
  shadowColor: "rgba(0, 0, 0, 0.25)",
  shadowOffset: { width: 0, height: 1 },
  shadowRadius: 2,
  shadowOpacity: 1,
  elevation: 2,
};

/** How long the thumb is on its way. */
export const TRAVEL_MS = 180;

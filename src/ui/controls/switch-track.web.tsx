/*
 * Draws a switch's track and leaves the movement to CSS transitions. `on` only adds the styles of
 * the other end, and the browser fills in what lies between, over the same time as on a phone.
 */
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { switchGeometry } from "./control-geometry";
import { thumbShape, trackShape, TRAVEL_MS } from "./switch-track-styles";

/** Where the thumb of a switch runs. */
export function SwitchTrack({ on }: { on: boolean }) {
  return (
    <View style={[styles.track, on && styles.trackOn]}>
      <View style={[styles.thumb, on && styles.thumbOn]} />
    </View>
  );
}

const travel = { transitionDuration: `${TRAVEL_MS}ms`, transitionTimingFunction: "ease-in-out" };

/**
 * The transitions stand in the base styles, not in `trackOn` and `thumbOn`, so they hold in both
 * directions.
 */
const styles = StyleSheet.create(({ colors }) => ({
  track: {
    ...trackShape,
    backgroundColor: colors.trackOff,
    _web: { ...travel, transitionProperty: "background-color" },
  },
  trackOn: { backgroundColor: colors.accent },
  thumb: {
    ...thumbShape,
    backgroundColor: colors.palette.white,
    _web: { ...travel, transitionProperty: "background-color, transform" },
  },
  thumbOn: { backgroundColor: colors.accentForeground, transform: [{ translateX: switchGeometry.thumbTravel }] },
}));

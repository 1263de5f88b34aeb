import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { latePart } from "./late-part";
import type { VolumeMeterProps } from "./volume-bars";

// Loaded when someone first speaks, since they bring the animation kit along.
const { Part: VolumeBars } = latePart(async () => (await import("./volume-bars")).VolumeBars);

/** Three bars that move with a voice. Only to look at. */
export function VolumeMeter(props: VolumeMeterProps) {
  return (
    <View style={styles.meter} aria-hidden>
      <VolumeBars {...props} />
    </View>
  );
}

const styles = StyleSheet.create({
  // As wide and as high as the bars get.
  meter: { height: 48, minWidth: 40, flexDirection: "row", alignItems: "center", justifyContent: "center", gap: 8 },
});

import { Pressable } from "react-native";
import { StyleSheet } from "react-native-unistyles";

/** Takes the presses beside a surface. The keyboard has Escape for this. */
export function SurfaceBackdrop({ onPress }: { onPress: (() => void) | undefined }) {
  const rightClick = {
    onContextMenu: (event: { preventDefault: () => void }) => {
      event.preventDefault();
      onPress?.();
    },
  };
  return <Pressable {...rightClick} accessible={false} tabIndex={-1} onPress={onPress} style={styles.backdrop} />;
}

const styles = StyleSheet.create({ backdrop: { ...StyleSheet.absoluteFillObject, _web: { cursor: "default" } } });

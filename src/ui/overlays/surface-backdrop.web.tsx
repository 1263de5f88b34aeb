import type { MouseEvent as ReactMouseEvent } from "react";
import { Pressable } from "react-native";
import { StyleSheet } from "react-native-unistyles";

/** Takes the presses beside a surface. The keyboard has Escape for this. */
export function SurfaceBackdrop({ onPress }: { onPress: (() => void) | undefined }) {
  const rightClick = {
    onContextMenu: (event: ReactMouseEvent<HTMLElement>) => {
      event.preventDefault();
      onPress?.();
      const { currentTarget: backdrop, clientX, clientY } = event;
      // What lies below has a menu of its own, which opens once this one has gone.
      setTimeout(() => {
        const click = new MouseEvent("contextmenu", { bubbles: true, cancelable: true, clientX, clientY });
        if (!backdrop.isConnected) document.elementFromPoint(clientX, clientY)?.dispatchEvent(click);
      });
    },
  };
  return <Pressable {...rightClick} accessible={false} tabIndex={-1} onPress={onPress} style={styles.backdrop} />;
}

const styles = StyleSheet.create({ backdrop: { ...StyleSheet.absoluteFillObject, _web: { cursor: "default" } } });

import { Text } from "react-native";
import { StyleSheet } from "react-native-unistyles";

/** Says to screen readers what everybody else sees by the place and the look of what follows. They can jump to it. */
export function SpokenHeading({ children }: { children: string }) {
  return (
    <Text role="heading" aria-level={2} style={styles.unseen}>
      {children}
    </Text>
  );
}

const styles = StyleSheet.create({
  // A phone reads out nothing that is transparent as a whole.
  unseen: {
    position: "absolute",
    width: 1,
    height: 1,
    overflow: "hidden",
    color: "transparent",
    // It must not be copied with what is selected around it.
    userSelect: "none",
    _web: { clipPath: "inset(50%)", whiteSpace: "nowrap" },
  },
});

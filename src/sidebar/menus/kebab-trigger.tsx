import { StyleSheet } from "react-native-unistyles";
import { EllipsisVertical } from "@/ui/icons";
import { MenuTrigger } from "@/ui/menu/menu-root";
import { foreground, foregroundMuted, ThemedIcon } from "@/ui/themed-icon";

/** Three dots at a row's end that open its menu. Fingers get more room than there is to see. */
export function KebabTrigger({
  label,
  isForFingers,
  testID,
}: {
  label: string;
  isForFingers: boolean;
  testID: string;
}) {
  return (
    <MenuTrigger
      accessibilityLabel={label}
      testID={testID}
      hitSlop={8}
      style={({ hovered, open }) => [
        styles.button,
        isForFingers && styles.forFingers,
        !isForFingers && (hovered || open) && styles.lit,
      ]}
    >
      {({ hovered, open }) => (
        <ThemedIcon icon={EllipsisVertical} size={14} color={hovered || open ? foreground : foregroundMuted} />
      )}
    </MenuTrigger>
  );
}

const styles = StyleSheet.create(({ borderRadius, colors }) => ({
  button: { width: 20, height: 20, alignItems: "center", justifyContent: "center", borderRadius: borderRadius.base },
  // As high as a row, and as wide as its end.
  forFingers: { width: 44, height: 44, margin: -12 },
  lit: { backgroundColor: colors.surface2 },
}));

/*
 * Shows a switch whose value belongs to its owner. A press and the key handler both end in
 * `change`, which reports the opposite value, and the track moves only when the owner passes that
 * value back in.
 */
import { Pressable, type GestureResponderEvent, type StyleProp, type ViewStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { ariaState } from "./aria-state";
import { createControlGeometry } from "./control-geometry";
import { pressWithSpace } from "./press-with-space";
import { SwitchTrack } from "./switch-track";

interface SwitchProps {
  value: boolean;
  onValueChange?: (value: boolean) => void;
  disabled?: boolean;
  accessibilityLabel?: string;
  testID?: string;
  style?: StyleProp<ViewStyle>;
}

/** Shows the value it is given; a press only asks for the other one. */
export function Switch({ value, onValueChange, disabled = false, accessibilityLabel, testID, style }: SwitchProps) {
  // With `value` true this asks for false, and the switch stays on until the owner follows. It
  // checks `disabled` itself, since the key handler gets it directly and not by way of `onPress`.
  const change = () => {
    if (!disabled) onValueChange?.(!value);
  };
  // Without the stop, a pressable around the switch, such as a row, could take the same press as
  // its own.
  const press = (event: GestureResponderEvent) => {
    event.stopPropagation();
    change();
  };
  return (
    <Pressable
      {...ariaState({ checked: value, disabled })}
      accessibilityRole="switch"
      accessibilityLabel={accessibilityLabel}
      testID={testID}
      hitSlop={8}
      disabled={disabled}
      onPress={press}
      onKeyDown={pressWithSpace(change)}
      style={[styles.control, disabled && styles.disabled, style]}
    >
      <SwitchTrack on={value} />
    </Pressable>
  );
}

const styles = StyleSheet.create((theme) => {
  const { switchControl, controlDisabled } = createControlGeometry(theme);
  return {
    control: { ...switchControl, borderRadius: theme.borderRadius.lg },
    disabled: controlDisabled,
  };
});

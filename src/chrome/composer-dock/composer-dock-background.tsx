import { Keyboard, Pressable, View, type ViewProps } from "react-native";
import { isWeb } from "@/device/platform";

/**
 * A surface on which a tap closes the keyboard. On a page every tap beside the field does that by itself, and something
 * that can be pressed would take the keyboard's focus.
 */
export function ComposerDockBackground(props: ViewProps) {
  if (isWeb) return <View {...props} />;
  return <Pressable {...props} accessible={false} onPress={() => Keyboard.dismiss()} />;
}

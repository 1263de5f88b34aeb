import type { ComponentProps } from "react";
import type { StyleProp, ViewStyle } from "react-native";
import Animated from "react-native-reanimated";
import { floatingLook } from "./floating-look";

type Props = Omit<ComponentProps<typeof Animated.View>, "style"> & {
  style?: StyleProp<ViewStyle>;
  /** Where it stands and how large it is. */
  frameStyle?: StyleProp<ViewStyle>;
};

/** A raised surface that comes and goes with the animations `entering` and `exiting`. */
export function FloatingSurface({ style, frameStyle, ...view }: Props) {
  return <Animated.View {...view} style={[floatingLook.surface, style, frameStyle]} />;
}

import type { Ref } from "react";
import type { HostInstance, StyleProp, ViewProps, ViewStyle } from "react-native";

export interface FloatingSurfaceProps extends Omit<ViewProps, "ref" | "style"> {
  ref?: Ref<HostInstance>;
  style?: StyleProp<ViewStyle>;
  /** Where it stands and how large it is. */
  frameStyle?: StyleProp<ViewStyle>;
  /** How long it takes to come and to go. */
  fadeMs?: number;
}

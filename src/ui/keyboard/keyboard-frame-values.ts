import type { SharedValue } from "react-native-reanimated";

export interface KeyboardFrame {
  height: Readonly<SharedValue<number>>;
  isMoving: Readonly<SharedValue<boolean>>;
}

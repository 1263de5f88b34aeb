import type { PointerEvent } from "react-native";

/** A finger hovers over nothing: the browser says that it left a row when it has pressed that. */
export const unlessFinger =
  (hover: () => void) =>
  ({ nativeEvent }: PointerEvent): void => {
    if (nativeEvent.pointerType !== "touch") hover();
  };

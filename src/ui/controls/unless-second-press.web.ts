import type { GestureResponderEvent } from "react-native";

/**
 * For what can come to stand where something else has just been pressed, such as the next question: the second press of a
 * double click does nothing there. Nobody can have read it by then.
 */
export const unlessSecondPress =
  (press: () => void) =>
  // A key's event can be the browser's own.
  ({ nativeEvent }: Partial<GestureResponderEvent>): void => {
    const clicks = nativeEvent && "detail" in nativeEvent ? Number(nativeEvent.detail) : 0;
    if (clicks < 2) press();
  };

import { isWeb } from "@/device/platform";

/** For what a mouse presses while the person goes on with whatever has the focus. */
export const keepsFocus = isWeb
  ? { onMouseDown: (event: { preventDefault: () => void }) => event.preventDefault() }
  : {};

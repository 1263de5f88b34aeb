import type { BackPressSource } from "./bottom-sheet-visibility";

/** A page has no back button: its sheets close by Escape. */
export const systemBackPress: BackPressSource | undefined = undefined;

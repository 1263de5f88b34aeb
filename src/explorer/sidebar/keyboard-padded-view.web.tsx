import type { KeyboardPaddedViewProps } from "./keyboard-padded-view-props";

/** A browser makes room for the keyboard itself. */
export function KeyboardPaddedView({ children }: KeyboardPaddedViewProps) {
  return children;
}

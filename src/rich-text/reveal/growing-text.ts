/**
 * A text that grows while it is shown. New words draw nothing by themselves: the component that shows it reads it when
 * it is time.
 */
export interface GrowingText {
  read: () => string;
  /** Tells that the text has grown. Gives back what ends it. */
  subscribe: (listener: () => void) => () => void;
}

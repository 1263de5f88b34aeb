/** A text that its owner keeps. */
export interface TextSource {
  getSnapshot: () => string;
  /** Gives back what ends it. */
  subscribe: (listener: () => void) => () => void;
}

export interface DialogKey {
  key: string;
  /** The focus is on something that Enter presses by itself. */
  isOnButton: boolean;
  preventDefault: () => void;
}

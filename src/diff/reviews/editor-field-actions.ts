export interface EditorFieldActions {
  cancel: () => void;
  /** Does nothing while there is nothing to save. */
  save: () => void;
}

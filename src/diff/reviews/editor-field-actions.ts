/** Both answer whether the editor is done with. */
export interface EditorFieldActions {
  cancel: () => boolean;
  save: () => boolean;
}

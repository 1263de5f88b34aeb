export interface TreeKeyboardOptions {
  label: string;
  /** Whether the key did something. */
  onKey: (key: string) => boolean;
  /** For the row that the keyboard is on. */
  openMenu: (at: { clientX: number; clientY: number }) => void;
}

export interface TreeKeyboard {
  treeProps: object;
  /** Gives the keyboard back to the tree, after something in it had it. */
  focusTree: () => void;
}

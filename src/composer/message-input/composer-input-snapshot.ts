import type { TextSelection } from "@/ui/text-input/editing-text-input-props";

/** The text of a message input and what is selected in it, at one moment. */
export interface ComposerInputSnapshot {
  text: string;
  selection: TextSelection;
}

/** A key that was pressed in a message input, before the input itself has done anything with it. */
export interface ComposerKeyPress {
  /** As pages name it: "Enter", "ArrowUp". */
  key: string;
  preventDefault: () => void;
  input: ComposerInputSnapshot;
}

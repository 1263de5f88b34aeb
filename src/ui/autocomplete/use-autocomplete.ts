import { useState } from "react";
import { getNextActiveIndex } from "../combobox/active-index";
import { getAutocompleteFallbackIndex, type AutocompletePosition } from "./autocomplete-option";

/** A key that was pressed in the input, before the input itself has done anything with it. */
export interface AutocompleteKeyEvent {
  /** As pages name it: "Enter", "ArrowUp". */
  key: string;
  preventDefault: () => void;
}

interface Options<Option, Event> {
  isVisible: boolean;
  /** In the order of the rows. */
  options: readonly Option[];
  /** What is searched for. Another one makes the best match the selected row again. */
  query: string;
  onSelectOption: (option: Option, event: Event) => void;
  /** Without it the list leaves Escape alone. */
  onEscape?: (() => void) | undefined;
  optionsPosition?: AutocompletePosition;
}

/** Which row of an autocomplete list is selected, and what the input's keys do while it is open. */
export function useAutocomplete<Option, Event extends AutocompleteKeyEvent>({
  isVisible,
  options,
  query,
  onSelectOption,
  onEscape,
  optionsPosition,
}: Options<Option, Event>) {
  /** The row that the arrow keys led to. */
  const [picked, setPicked] = useState<{ index: number; query: string } | null>(null);
  const isPickedThere = isVisible && picked !== null && picked.query === query && picked.index < options.length;
  if (picked && !isPickedThere) setPicked(null);
  const bestIndex = isVisible ? getAutocompleteFallbackIndex(options.length, optionsPosition) : -1;
  const selectedIndex = isPickedThere ? picked.index : bestIndex;

  /** Answers true when the key was for the list. */
  function onKeyPress(event: Event): boolean {
    const { key } = event;
    if (!isVisible) return false;
    if (key === "Escape" && onEscape) {
      event.preventDefault();
      onEscape();
      return true;
    }
    if (options.length === 0) return false;
    if (key === "ArrowUp" || key === "ArrowDown") {
      event.preventDefault();
      const index = getNextActiveIndex({ currentIndex: selectedIndex, itemCount: options.length, key });
      setPicked({ index, query });
      return true;
    }
    if (key === "Tab" || key === "Enter") {
      event.preventDefault();
      onSelectOption(options[selectedIndex]!, event);
      return true;
    }
    return false;
  }

  return { selectedIndex, onKeyPress };
}

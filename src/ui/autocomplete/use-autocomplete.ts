import { dispatchDesktopKey } from "../row/dispatch-desktop-key";
import { useActiveIndex } from "../row/use-active-index";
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
  const bestIndex = isVisible ? getAutocompleteFallbackIndex(options.length, optionsPosition) : -1;
  const { activeIndex, moveTo } = useActiveIndex(options.length, bestIndex, [query, isVisible]);

  /** Answers true when the key was for the list. */
  function onKeyPress(event: Event): boolean {
    const select = (option: Option) => onSelectOption(option, event);
    const list = { rows: options, activeIndex, setActiveIndex: moveTo, select, close: onEscape };
    return isVisible && dispatchDesktopKey(list, event.key === "Tab" ? "Enter" : event.key, event);
  }
  return { selectedIndex: activeIndex, onKeyPress };
}

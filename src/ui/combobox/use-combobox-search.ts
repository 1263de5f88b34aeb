/*
 * Holds the typed text of an open combobox and passes searches, choices and closings on to its
 * owner.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { swallowSecondClick } from "../overlays/swallow-second-click";
import { useStableEvent } from "../use-stable-event";
import type { ComboboxProps } from "./combobox-props";

/** Closing a combobox forgets what was searched for. */
export function requestClose({ onOpenChange, onSearchQueryChange }: ComboboxProps): void {
  onOpenChange?.(false);
  onSearchQueryChange?.("");
}

/** The search of an open combobox, and what it leads to. */
export function useComboboxSearch(props: ComboboxProps) {
  const { onSelect, keepOpenOnSelect = false, onSearchQueryChange } = props;
  const [searchText, setSearchText] = useState("");
  const [resetKey, setResetKey] = useState(0);
  // Reads the latest handler, though the effect runs just on mounting.
  const tellOfOpening = useEffectEvent(() => onSearchQueryChange?.(""));
  useEffect(() => tellOfOpening(), []);

  const search = (text: string) => {
    setSearchText(text);
    onSearchQueryChange?.(text);
  };
  const close = () => {
    requestClose(props);
    setSearchText("");
    // Tells the search field to start anew, as clearing the state alone does not reach it.
    setResetKey(resetKey + 1);
  };
  // Keeps its identity between renders, which the memoized rows rely on.
  const select = useStableEvent((id: string) => {
    onSelect(id);
    // Leaves the search as it is for the next choice.
    if (keepOpenOnSelect) return;
    close();
    swallowSecondClick();
  });
  return { searchText, resetKey, search, close, select };
}

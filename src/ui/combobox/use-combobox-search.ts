import { useEffect, useEffectEvent, useState } from "react";
import { useStableEvent } from "../use-stable-event";
import type { ComboboxProps } from "./combobox-props";

/** What the user does in an open combobox, wherever it is shown. */
export function useComboboxSearch({
  open = false,
  onOpenChange,
  onSelect,
  keepOpenOnSelect = false,
  onSearchQueryChange,
}: ComboboxProps) {
  const [searchText, setSearchText] = useState("");
  const [resetKey, setResetKey] = useState(0);

  const clear = () => {
    setSearchText("");
    setResetKey((key) => key + 1);
  };
  const [wasOpen, setWasOpen] = useState(false);
  if (open !== wasOpen) {
    setWasOpen(open);
    if (open) clear();
  }
  const tellOfOpening = useEffectEvent(() => onSearchQueryChange?.(""));
  useEffect(() => {
    if (open) tellOfOpening();
  }, [open]);

  const search = (text: string) => {
    setSearchText(text);
    onSearchQueryChange?.(text);
  };
  const close = () => {
    onOpenChange?.(false);
    onSearchQueryChange?.("");
    clear();
  };
  const select = useStableEvent((id: string) => {
    onSelect(id);
    if (!keepOpenOnSelect) close();
  });
  return { searchText, resetKey, search, close, select };
}

export type ComboboxSearch = ReturnType<typeof useComboboxSearch>;

import { useMemo, useState } from "react";
import { useOverlayLayer } from "../overlays/overlay-layers";
import { useWebOverlayRegistration } from "../overlays/use-web-overlay-registration";
import { resolveInitialActiveIndex } from "./active-index";
import {
  buildVisibleComboboxOptions,
  normalizeComboboxQuery,
  orderVisibleComboboxOptions,
  shouldShowCustomComboboxOption,
  type ComboboxOption,
  type OptionsPosition,
} from "./combobox-options";
import type { ComboboxBodyProps } from "./combobox-props";
import { dispatchDesktopKey } from "./dispatch-desktop-key";
import { useStableEvent } from "../use-stable-event";
import { isControlFocused } from "./focused-control";
import { useComboboxSearch } from "./use-combobox-search";

interface Highlight {
  rows: readonly ComboboxOption[];
  value: string;
  index: number;
  isByPointer: boolean;
}

const none: readonly ComboboxOption[] = [];

/**
 * An open combobox: its search, its rows, and the keyboard's way through them. Call it where the rows are drawn: what
 * stands in a sheet hears of changes from outside only later, and Enter would choose by the search of a moment ago.
 */
export function useOpenCombobox(props: ComboboxBodyProps, position: OptionsPosition) {
  const {
    options,
    value,
    searchable,
    allowCustomValue = false,
    customValuePrefix = "Use",
    customValueDescription,
    customValueKind,
    children,
  } = props;
  const search = useComboboxSearch(props);
  const { searchText, select, close } = search;
  // Under a body of the caller's own, Enter would choose a row that nobody sees.
  const offered = children ? none : options;
  const query = useMemo(
    () => ({
      options: offered,
      searchQuery: searchText,
      searchable,
      allowCustomValue,
      customValuePrefix,
      customValueDescription,
      customValueKind,
    }),
    [offered, searchText, searchable, allowCustomValue, customValuePrefix, customValueDescription, customValueKind],
  );
  const rows = useMemo(
    () => orderVisibleComboboxOptions(buildVisibleComboboxOptions(query), position),
    [query, position],
  );

  // Where the arrow keys went counts until the list or the choice changes.
  const [moved, setMoved] = useState<Highlight>();
  const current = moved?.rows === rows && moved.value === value ? moved : undefined;
  const activeIndex =
    current?.index ??
    resolveInitialActiveIndex(rows, position, searchable ? normalizeComboboxQuery(searchText) : "", value);
  const moveTo = (index: number, isByPointer: boolean) => setMoved({ rows, value, index, isByPointer });
  const activate = useStableEvent((id: string) =>
    moveTo(
      rows.findIndex((row) => row.id === id),
      true,
    ),
  );

  const layer = useOverlayLayer("floating");
  const registration = useWebOverlayRegistration({
    active: true,
    layer,
    onKeyDown: (event) =>
      dispatchDesktopKey(event, {
        rows,
        activeIndex,
        setActiveIndex: (index) => moveTo(index, false),
        select,
        close,
        isControlFocused: isControlFocused(),
      }),
  });

  return {
    ...search,
    rows,
    activeIndex,
    /** What the pointer is on need not be scrolled to. */
    isActiveInSight: current?.isByPointer ?? false,
    activate,
    layer,
    /** The reference of the view that holds the rows. */
    registration,
    submit: () => {
      if (shouldShowCustomComboboxOption(query)) select(searchText.trim());
    },
  };
}

import { useMemo } from "react";
import { useOverlayLayer } from "../overlays/overlay-layers";
import { useWebOverlayRegistration } from "../overlays/use-web-overlay-registration";
import { dispatchDesktopKey } from "../row/dispatch-desktop-key";
import { useActiveIndex } from "../row/use-active-index";
import { useStableEvent } from "../use-stable-event";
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
import { useComboboxSearch } from "./use-combobox-search";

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
  // Under a body of the caller's own, Enter would choose a row that is not shown.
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

  const normalizedQuery = searchable ? normalizeComboboxQuery(searchText) : "";
  const bestIndex = resolveInitialActiveIndex(rows, position, normalizedQuery, value);
  const { activeIndex, isByPointer, moveTo } = useActiveIndex(rows.length, bestIndex, [rows, value]);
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
      dispatchDesktopKey(
        { rows, activeIndex, setActiveIndex: moveTo, select: ({ id }) => select(id), close },
        event.key,
        event,
      ),
  });

  return {
    ...search,
    rows,
    activeIndex,
    /** What the pointer is on need not be scrolled to. */
    isActiveInSight: isByPointer,
    activate,
    layer,
    /** The reference of the view that holds the rows. */
    registration,
    submit: () => {
      if (shouldShowCustomComboboxOption(query)) select(searchText.trim());
    },
  };
}

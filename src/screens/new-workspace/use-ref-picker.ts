/*
 * Offers branches and change requests as the start of a worktree and keeps what was chosen. The
 * typed text is trimmed and debounced before it reaches the two queries; their answers and the
 * base item are merged into the picker's options. A choice counts only for the host and folder it
 * was made in, and without one the checkout status supplies the default.
 */
import { useMemo, useReducer, useRef, useState } from "react";
import { useForgeSearchQuery } from "@/composer/attachments/forge/use-forge-search-query";
import { useCheckoutStatusQuery } from "@/host-runtime/checkout/use-checkout-status";
import { useHostQuery } from "@/host-runtime/use-host-query";
import { branchSuggestionsQuery } from "@/replica/checkout/branch-suggestions";
import { useDebouncedValue } from "@/ui/use-debounced-value";
import { initialPickerSelectionState, reducePickerSelection } from "./model/picker-selection";
import { buildPickerOptionData, normalizeBranchDetails, pickerItemLabel } from "./model/ref-picker-options";
import { defaultBasePickerItem, type RefPickerItem } from "./model/starting-ref";

const PAUSE_MS = 180;

interface Options {
  serverId: string;
  sourceDirectory: string | null;
  supportsForgeSearch: boolean;
}

/** What a worktree starts from. The host is asked for branches and change requests only while the picker is open. */
export function useRefPicker({ serverId, sourceDirectory, supportsForgeSearch }: Options) {
  // An empty string stands for a missing folder; `enabled` checks for it, so neither search is
  // made then.
  const cwd = sourceDirectory ?? "";
  const { status } = useCheckoutStatusQuery({ serverId, cwd });
  const [selection, dispatch] = useReducer(reducePickerSelection, initialPickerSelectionState);
  const lastCarried = useRef<RefPickerItem>(null);
  const [isOpen, setOpen] = useState(false);
  const [searchText, setSearchText] = useState("");
  const query = useDebouncedValue(searchText.trim(), PAUSE_MS);
  const enabled = isOpen && cwd !== "";

  const branches = useHostQuery(serverId, {
    ...branchSuggestionsQuery({ serverId, cwd, query, limit: 20 }),
    enabled,
  });
  const forge = useForgeSearchQuery({
    serverId,
    cwd,
    query,
    kinds: ["change_request"],
    supportsForgeSearch,
    enabled,
  });

  // Written as JSON so that the border between host and folder stays clear whatever characters
  // they hold. It is returned too, because a stored choice has to carry the same string to count.
  const place = JSON.stringify([serverId, cwd]);
  /** In another repository the same number, or name, is something else. */
  const selectedItem = selection.place === place ? selection.selectedItem : null;
  const baseItem = useMemo(() => selectedItem ?? defaultBasePickerItem(status), [selectedItem, status]);
  // Change requests are offered only while signed in; items that an earlier answer left in the
  // data are ignored otherwise.
  const isSignedIn = forge.data?.authState === "authenticated";
  const data = useMemo(
    () =>
      buildPickerOptionData({
        branchDetails: normalizeBranchDetails(branches.data),
        prItems: isSignedIn ? (forge.data?.items ?? []) : [],
        baseItem,
      }),
    [branches.data, isSignedIn, forge.data, baseItem],
  );
  const shown = data.itemById.get(data.selectedOptionId);
  return {
    ...data,
    selectedItem,
    triggerLabel: shown ? pickerItemLabel(shown) : "main",
    isFetching: branches.isFetching || forge.isFetching,
    isOpen,
    // Closing also empties the search, so that the next opening does not begin with an old filter.
    setOpen: (next: boolean) => {
      setOpen(next);
      if (!next) setSearchText("");
    },
    setSearchText,
    place,
    dispatch,
    /** True once for each choice: what the person then takes out of the message stays out. */
    isToBeCarried(item: RefPickerItem): boolean {
      // Compares objects, not names, and remembers just the latest: asked for A, A, B, A it
      // answers true, false, true, true. Asking changes the answer, so it should be asked only
      // when the item is about to be used.
      const isNew = item !== lastCarried.current;
      lastCarried.current = item;
      return isNew;
    },
  };
}

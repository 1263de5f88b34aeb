/*
 * Lets a person choose the git ref that the new workspace starts from: a branch or a pull request.
 * `useRefPicker` owns the options, the search and even the open state; the code here draws them
 * and turns a picked id back into its item for the parent. Typing in the list goes to
 * `setSearchText`, and the options that result come back through `picker`.
 */
import { useRef } from "react";
import { useTranslation } from "react-i18next";
import { Text, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { Combobox } from "@/ui/combobox/combobox";
import { ComboboxItem } from "@/ui/combobox/combobox-item";
import type { OptionRowState } from "@/ui/combobox/combobox-props";
import { GitBranch, GitPullRequest } from "@/ui/icons";
import { pickerItemLabel } from "../model/ref-picker-options";
import type { RefPickerItem } from "../model/starting-ref";
import type { useRefPicker } from "../use-ref-picker";
import { BadgeIcon, PickerBadge } from "./picker-badge";

interface Props {
  /**
   * The whole result of the hook, which the parent calls, so the parent can see and change the
   * same state as this view.
   */
  picker: ReturnType<typeof useRefPicker>;
  disabled: boolean;
  onSelect: (item: RefPickerItem) => void;
}

export function RefPicker({ picker, disabled, onSelect }: Props) {
  const { t } = useTranslation();
  const anchor = useRef<HostInstance>(null);
  const { itemById, selectedItem, triggerLabel, isFetching, isOpen, setOpen } = picker;

  function renderOption({ option: { id }, ...row }: OptionRowState) {
    // The list knows just ids, and the items may change under it while a search runs. An id that
    // has no item draws nothing.
    const item = itemById.get(id);
    return item ? <RefOption {...row} item={item} disabled={disabled} /> : <></>;
  }
  return (
    <>
      <PickerBadge
        ref={anchor}
        accessibilityLabel={t("newWorkspace.refPicker.startingRef")}
        tooltip={t("newWorkspace.tooltips.startingRef")}
        icon={<BadgeIcon icon={selectedItem?.kind === "github-pr" ? GitPullRequest : GitBranch} />}
        label={triggerLabel}
        disabled={disabled}
        isOpen={isOpen}
        onPress={() => setOpen(true)}
      />
      <Combobox
        options={picker.options}
        value={picker.selectedOptionId}
        onSelect={(id) => {
          // An id without an item is not reported, yet the list closes all the same.
          const item = itemById.get(id);
          if (item) onSelect(item);
          setOpen(false);
        }}
        anchorRef={anchor}
        open={isOpen}
        onOpenChange={setOpen}
        onSearchQueryChange={picker.setSearchText}
        searchPlaceholder={t("newWorkspace.refPicker.searchPlaceholder")}
        title={t("newWorkspace.refPicker.title")}
        emptyText={t(`newWorkspace.refPicker.${isFetching ? "searching" : "noMatchingRefs"}`)}
        desktopPlacement="bottom-start"
        desktopMinWidth={320}
        renderOption={renderOption}
      />
    </>
  );
}

/**
 * The row state without its `option`, which `RefPicker` has already swapped for the full item.
 */
interface RefOptionProps extends Omit<OptionRowState, "option"> {
  item: RefPickerItem;
  disabled: boolean;
}

/**
 * `disabled` is not taken out by name: it travels on inside `row` to the combobox item, together
 * with the row's own state.
 */
function RefOption({ item, ...row }: RefOptionProps) {
  const { t } = useTranslation();
  const label = pickerItemLabel(item);
  if (item.kind === "github-pr") {
    // The outer item is the picker's entry, the inner one the pull request. Without a base branch
    // the description is left out.
    const { baseRefName } = item.item;
    const description = baseRefName ? t("newWorkspace.refPicker.intoBase", { baseRef: baseRefName }) : undefined;
    return (
      <ComboboxItem
        {...row}
        label={label}
        description={description}
        leadingSlot={<BadgeIcon icon={GitPullRequest} />}
      />
    );
  }
  // Past the branch above, the item is no pull request, and the type has these two labels. The
  // divergence shows at the end of the row only if there is one.
  const { divergenceLabel, accessibilityLabel } = item;
  return (
    <ComboboxItem
      {...row}
      label={label}
      accessibilityLabel={accessibilityLabel}
      leadingSlot={<BadgeIcon icon={GitBranch} />}
      trailingSlot={divergenceLabel && <Text style={styles.divergence}>{divergenceLabel}</Text>}
    />
  );
}

/**
 * Digits of equal width keep the figures from shifting between rows.
 */
const styles = StyleSheet.create(({ colors, text }) => ({
  divergence: { color: colors.foregroundMuted, ...text.caption, fontVariant: ["tabular-nums"] },
}));

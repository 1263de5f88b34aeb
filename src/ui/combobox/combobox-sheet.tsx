/*
 * Shows a combobox in a bottom sheet whose height at opening depends on where the current choice
 * stands among the options. The outer component handles only what the sheet itself needs:
 * visibility, starting height and label. Search text, rows and highlight live in the body inside
 * it, come from one hook call and flow to the search field and the list. A close asked for by the
 * sheet just tells the owner, while one from the body also empties the typed text.
 */
import { BottomSheetScrollView } from "@gorhom/bottom-sheet";
import { useState } from "react";
import { Text, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { StyleSheet } from "react-native-unistyles";
import { isWeb } from "@/device/platform";
import { inlineDynamicStyle } from "../controls/inline-dynamic-style";
import { BottomSheet } from "../sheets/bottom-sheet";
import { BottomSheetVisibleContent, pressesOn } from "../sheets/compact-sheet";
import { SheetHeaderView } from "../sheets/sheet-header";
import { SheetScrollKit } from "../sheets/sheet-scroll-kit";
import { SpokenWayOut } from "../overlays/spoken-way-out";
import { ComboboxFooter } from "./combobox-footer";
import type { ComboboxBodyProps } from "./combobox-props";
import { OptionsList } from "./options-list";
import { SearchInput } from "../text-input/search-input";
import { requestClose } from "./use-combobox-search";
import { useOpenCombobox } from "./use-open-combobox";

/**
 * From low to high: the starting point below is an index into this list, 0 for the lower height
 * and 1 for the higher.
 */
const snapPoints = ["60%", "90%"];
/** So many rows are in sight in the lower sheet. */
const ROWS_IN_SIGHT = 6;

/**
 * A list that is scrolled to its current choice needs the higher sheet: in the lower one the library takes it back to its
 * start with the first touch, and the tap would choose whatever is there then. A sheet that is open never gets lower.
 */
function useStartingPoint({ open = false, options, value }: ComboboxBodyProps): number {
  // Counts in the full list, not in the searched one. Indexes 0 to 5 stay low and 6 is the first
  // that is far down; a value that is not among the options gives -1 and stays low too.
  const isFarDown = options.findIndex(({ id }) => id === value) >= ROWS_IN_SIGHT;
  // Begins as closed, so a sheet that is mounted already open still counts as opening in its first
  // render.
  const [start, setStart] = useState({ open: false, index: 0 });
  // Set while rendering, so React renders again with the new index before the sheet gets the old
  // one. It ends there, since both conditions are then false. Opening with the choice at index 7
  // gives 1, at index 2 gives 0; closing keeps the index. The branch below only raises it, for
  // instance when options arrive after the opening.
  if (start.open !== open) setStart({ open, index: open ? Number(isFarDown) : start.index });
  else if (open && isFarDown && start.index === 0) setStart({ open, index: 1 });
  return start.index;
}

/** A combobox as a sheet from below. */
export default function ComboboxSheet(props: ComboboxBodyProps) {
  const { open = false, header, title, presentation } = props;
  return (
    <BottomSheet
      visible={open}
      onClose={() => requestClose(props)}
      presentation={presentation}
      snapPoints={snapPoints}
      index={useStartingPoint(props)}
      keyboardBehavior="extend"
      label={header?.title ?? title}
    >
      <BottomSheetVisibleContent pointerEvents={pressesOn(open)}>
        <SheetBody {...props} />
      </BottomSheetVisibleContent>
    </BottomSheet>
  );
}

function SheetBody(props: ComboboxBodyProps) {
  // The scroll switch matters only together with children: the options stand in the scroll view
  // either way.
  const {
    header,
    title,
    stickyHeader,
    searchable,
    searchPlaceholder,
    emptyText,
    footer,
    children,
    value,
    renderOption,
    mobileChildrenScrollEnabled = true,
    mobileChildrenContentContainerStyle,
  } = props;
  // Must be the same position as the list gets below: the rows are ordered for it here, and the
  // list decides by it how many to draw at first.
  const combobox = useOpenCombobox(props, "below-search");
  const { rows, activeIndex, isActiveInSight, registration, resetKey, search, submit, select, close } = combobox;
  const { bottom } = useSafeAreaInsets();
  return (
    <View ref={registration} tabIndex={-1} style={[styles.body, inlineDynamicStyle({ paddingBottom: bottom })]}>
      {header ? (
        <SheetHeaderView header={header} onClose={close} />
      ) : (
        <>
          <Text role="heading" style={styles.title}>
            {title}
          </Text>
          {stickyHeader}
          {!children && searchable && (
            <SearchInput
              resetKey={resetKey}
              placeholder={searchPlaceholder}
              onChangeText={search}
              onSubmitEditing={submit}
            />
          )}
        </>
      )}
      {children && !mobileChildrenScrollEnabled ? (
        <SheetScrollKit>{children}</SheetScrollKit>
      ) : (
        <BottomSheetScrollView
          style={fill}
          contentContainerStyle={mobileChildrenContentContainerStyle}
          keyboardShouldPersistTaps="handled"
          showsVerticalScrollIndicator={false}
        >
          {children ?? (
            <OptionsList
              rows={rows}
              position="below-search"
              value={value}
              // A phone has no keys to move it by.
              activeIndex={isWeb ? activeIndex : -1}
              isActiveInSight={isActiveInSight}
              emptyText={emptyText}
              onSelect={select}
              renderOption={renderOption}
              hasButtonsInRows={props.hasButtonsInRows}
            />
          )}
        </BottomSheetScrollView>
      )}
      {footer && <ComboboxFooter>{footer}</ComboboxFooter>}
      {!header && <SpokenWayOut onClose={close} />}
    </View>
  );
}

// The kit's own views know nothing of themed styles.
const fill = { flex: 1, minHeight: 0 };

/**
 * Without the minimum of 0 a long list could keep the body from shrinking to the sheet. The body
 * can take the focus on the web, hence no outline there.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  body: { ...fill, _web: { outlineWidth: 0 } },
  title: {
    paddingHorizontal: spacing[3],
    paddingBottom: spacing[3],
    color: colors.foreground,
    ...text.bodyStrong,
  },
}));

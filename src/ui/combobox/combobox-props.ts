import type { ReactElement, ReactNode, RefObject } from "react";
import type { HostInstance, StyleProp, ViewStyle } from "react-native";
import type { IsolatedBottomSheetModalProps } from "../sheets/isolated-bottom-sheet-modal";
import type { SheetHeader } from "../sheets/sheet-header";
import type { ComboboxOption, OptionsPosition } from "./combobox-options";

export interface OptionRowState<Option = ComboboxOption> {
  option: Option;
  /** The current choice. */
  selected: boolean;
  /** Highlighted by the keyboard. */
  active: boolean;
  onPress: () => void;
}

export interface ComboboxProps<Option extends ComboboxOption = ComboboxOption> {
  /** A new list starts the highlight anew: keep it the same for as long as its content is. */
  options: readonly Option[];
  /** The id of the current choice, or "". */
  value: string;
  /** Gets the id of the chosen row: for the typed text as a value of its own, that text. */
  onSelect: (id: string) => void;
  /** What the popover stands beside. */
  anchorRef: RefObject<HostInstance | null>;
  open?: boolean;
  /** The combobox wants to close: answer by setting `open` to false. */
  onOpenChange?: (open: boolean) => void;
  keepOpenOnSelect?: boolean;

  searchable?: boolean;
  onSearchQueryChange?: (text: string) => void;
  placeholder?: string;
  searchPlaceholder?: string;
  emptyText?: string;
  /** Offers the typed text as a value of its own. */
  allowCustomValue?: boolean;
  customValuePrefix?: string;
  customValueDescription?: string;
  customValueKind?: string;

  title?: string;
  /** In place of title, sticky header and search field. */
  header?: SheetHeader;
  /** Above the search field. */
  stickyHeader?: ReactNode;
  /** Below the list. */
  footer?: ReactNode;
  /** A body of the caller's own in place of the options. */
  children?: ReactNode;
  /** Draws a row. The typed text as a value of its own has none of the caller's fields. */
  renderOption?(this: void, row: OptionRowState<Option | ComboboxOption>): ReactElement;
  /** The drawn rows hold more than one button. A screen reader finds none of them inside of an option. */
  hasButtonsInRows?: boolean;

  /** The rest of a sheet, in compact windows. */
  mobileChildrenScrollEnabled?: boolean;
  mobileChildrenContentContainerStyle?: StyleProp<ViewStyle>;
  presentation?: IsolatedBottomSheetModalProps["presentation"];

  /** The rest of a popover, in wide windows. */
  optionsPosition?: OptionsPosition;
  desktopChildrenScrollEnabled?: boolean;
  desktopPlacement?: "bottom-start" | "top-start";
  /** False: fades in rather than to wait, unseen, for its place. */
  desktopPreventInitialFlash?: boolean;
  desktopMinWidth?: number;
  desktopLockWidth?: boolean;
  desktopFixedHeight?: number;
}

/** What a picker needs to be drawn, with the defaults filled in. */
export type ComboboxBodyProps = ComboboxProps &
  Required<Pick<ComboboxProps, "searchable" | "searchPlaceholder" | "emptyText" | "title">>;

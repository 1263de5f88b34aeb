/*
 * Draws the head of a sheet, dialog or popover from one plain `SheetHeader` object, in a full form
 * and a slim one. Both forms take the object apart and hand its pieces to the same back button,
 * title and search row, so these act alike in either. No state is kept here: presses and typed
 * text go straight out through the callbacks in the object, while closing has a callback of its
 * own beside it.
 */
import type { ReactElement, ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Pressable, Text, View, type StyleProp, type ViewStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { ArrowLeft, X } from "../icons";
import { SearchInput } from "../text-input/search-input";
import { foreground, foregroundMuted, ThemedIcon } from "../themed-icon";

/** Steps of the theme's spacing, by which screens line their own rows up with a sheet's header. */
export const SHEET_HORIZONTAL_PADDING_SCALE = 6;
/**
 * Padding around the close glyph. It comes on top of the row's own, so the glyph stands further in
 * than the row's edge.
 */
export const SHEET_HEADER_CLOSE_PADDING_SCALE = 2;

/** The head of a dialog or picker. */
export interface SheetHeader {
  /**
   * Held to one line; a longer one is cut off.
   */
  title: string;
  /**
   * Stands under the title in the full head; the slim one leaves it out.
   */
  subtitle?: ReactElement;
  /** Shows a back button when there is an `onPress`; the label is only spoken. */
  back?: { onPress?: () => void; label?: string; accessibilityLabel?: string };
  leading?: ReactElement;
  actions?: ReactElement;
  /**
   * Without it no search field is drawn.
   */
  search?: SheetSearch;
}

interface SheetSearch {
  /**
   * Reaches the field as its `onChangeText`.
   */
  onChange: (text: string) => void;
  placeholder?: string;
  /** Of a field that comes back after another page of the sheet, or after a new `resetKey`. */
  initialValue?: string;
  /** A new value puts `initialValue` into the field, or empties it where there is none. */
  resetKey?: unknown;
  onFocus?: () => void;
  onBlur?: () => void;
  /**
   * Holds for phones too, since the row passes it on a second time as `autoFocusOnPhones`.
   */
  autoFocus?: boolean;
  testID?: string;
}

interface SheetHeaderViewProps {
  header: SheetHeader;
  onClose: () => void;
  /**
   * False takes away only the button; `onClose` has to be given all the same.
   */
  showCloseButton?: boolean;
  testID?: string;
}

export function SheetHeaderView({ header, onClose, showCloseButton = true, testID }: SheetHeaderViewProps) {
  const { t } = useTranslation();
  const { title, subtitle, back, leading, actions, search } = header;
  return (
    <View testID={testID} style={styles.header}>
      <View style={styles.row}>
        <BackButton back={back} iconSize={18} />
        {leading && <View style={styles.leading}>{leading}</View>}
        <View style={styles.titleGroup}>
          <Title>{title}</Title>
          {subtitle}
        </View>
        {actions && <View style={styles.actions}>{actions}</View>}
        {showCloseButton && (
          <Pressable
            accessibilityRole="button"
            accessibilityLabel={t("common.actions.close")}
            onPress={onClose}
            style={styles.closeButton}
          >
            {(state) => <ThemedIcon icon={X} size={16} color={glyphColor(state)} />}
          </Pressable>
        )}
      </View>
      {search && <SearchRow search={search} style={styles.search} />}
    </View>
  );
}

/** The slimmer head of a popover. A title alone shows nothing. */
export function InlineHeaderView({ header }: { header: SheetHeader }) {
  const { title, back, leading, actions, search } = header;
  // Tests `back.onPress` and not `back`, as the back button does itself. With only a title and
  // `search` the row is left out and the field stands alone.
  const hasRow = back?.onPress || leading || actions;
  return (
    <>
      {hasRow && (
        <View style={styles.inlineRow}>
          <BackButton back={back} iconSize={16} />
          {leading && <View style={styles.leading}>{leading}</View>}
          <View style={styles.titleGroup}>
            <Title>{title}</Title>
          </View>
          {actions && <View style={styles.actions}>{actions}</View>}
        </View>
      )}
      {search && <SearchRow search={search} />}
    </>
  );
}

function Title({ children }: { children: ReactNode }) {
  return (
    <Text role="heading" numberOfLines={1} style={styles.title}>
      {children}
    </Text>
  );
}

/**
 * `hovered` is optional because a phone reports none; the glyph then brightens only while pressed.
 */
const glyphColor = ({ pressed, hovered }: { pressed: boolean; hovered?: boolean }) =>
  pressed || hovered ? foreground : foregroundMuted;

function BackButton({ back, iconSize }: { back: SheetHeader["back"]; iconSize: number }) {
  const { t } = useTranslation();
  // A `back` that has labels but no `onPress` draws nothing, so a caller may leave the object in
  // place and take away just the handler.
  if (!back?.onPress) return null;
  return (
    <Pressable
      testID="sheet-header-back"
      accessibilityRole="button"
      accessibilityLabel={back.accessibilityLabel ?? back.label ?? t("common.actions.back")}
      hitSlop={8}
      onPress={back.onPress}
      style={styles.backButton}
    >
      {(state) => <ThemedIcon icon={ArrowLeft} size={iconSize} color={glyphColor(state)} />}
    </Pressable>
  );
}

function SearchRow({ search, style }: { search: SheetSearch; style?: StyleProp<ViewStyle> }) {
  const { t } = useTranslation();
  // The default stands in only for an undefined placeholder; an empty string is kept. What remains
  // in `input`, such as `initialValue`, `resetKey` and `testID`, goes to the field unchanged.
  const { onChange, placeholder = t("common.actions.search"), autoFocus, ...input } = search;
  return (
    <SearchInput
      {...input}
      autoFocus={autoFocus}
      autoFocusOnPhones={autoFocus}
      placeholder={placeholder}
      onChangeText={onChange}
      style={style}
    />
  );
}

const styles = StyleSheet.create((theme) => {
  const { spacing, colors, borderRadius, borderWidth, text } = theme;
  // Shared by the title row and the search row of the full head, so that their edges line up.
  const horizontal = spacing[SHEET_HORIZONTAL_PADDING_SCALE];
  return {
    header: { borderBottomWidth: borderWidth[1], borderBottomColor: colors.surface2 },
    row: {
      flexDirection: "row",
      alignItems: "center",
      gap: spacing[2],
      paddingHorizontal: horizontal,
      paddingVertical: spacing[4],
    },
    inlineRow: {
      flexDirection: "row",
      alignItems: "center",
      gap: spacing[2],
      paddingHorizontal: spacing[3],
      paddingTop: spacing[2],
    },
    backButton: { borderRadius: borderRadius.lg },
    closeButton: { padding: spacing[SHEET_HEADER_CLOSE_PADDING_SCALE], borderRadius: borderRadius.lg },
    leading: { alignItems: "center", justifyContent: "center" },
    titleGroup: { flex: 1, minWidth: 0, gap: spacing[1] },
    title: { color: colors.foreground, ...text.bodyStrong },
    actions: { flexDirection: "row", alignItems: "center", gap: spacing[2] },
    search: { paddingHorizontal: horizontal, paddingBottom: spacing[3], borderBottomWidth: 0 },
  };
});

/*
 * Draws the dimmed overlay with a press area across it and the card on top, which stacks header,
 * body and footer. Presses beside the card and the header's close button share one `onClose`.
 * `isClosable` is not read here, so the `onClose` that is passed in has to do the refusing while
 * the dialog must stay. Likewise the fading is only shown here: the caller sets `isFading` and
 * decides when the card is removed.
 */
import type { Ref } from "react";
import { useTranslation } from "react-i18next";
import { Pressable, View, type HostInstance } from "react-native";
import { ScrollView } from "../scroll-view";
import { StyleSheet } from "react-native-unistyles";
import { inlineDynamicStyle } from "../controls/inline-dynamic-style";
import type { AdaptiveModalSheetProps } from "./adaptive-modal-sheet-props";
import { SheetHeaderView } from "./sheet-header";
import { transition } from "../motion";
import { SheetContent, SheetFooter } from "./sheet-parts";

/**
 * Takes the sheet's props too, such as `snapPoints`, so that a caller can pass the same set to
 * either form; they have no effect on a card.
 */
interface Props extends AdaptiveModalSheetProps {
  /**
   * Reaches the card itself, not the overlay. Its `tabIndex` of -1 lets code focus it while the
   * Tab key passes it by.
   */
  cardRef?: Ref<HostInstance>;
  isFading?: boolean;
}

/** A dialog as a card in the middle of the dimmed window. */
export function DialogCard({
  cardRef,
  isFading = false,
  header,
  onClose,
  children,
  footer,
  footerContainerStyle,
  testID,
  scrollable = true,
  contentStyle,
  bodyStyle,
  desktopMaxWidth = 520,
  desktopHeight,
}: Props) {
  const { t } = useTranslation();
  // With a height of its own the card is filled by its body, else it is as high as that.
  const body = desktopHeight === undefined ? styles.shrink : styles.fill;
  // The press area comes before the card and is its sibling, not its parent: the card lies over
  // it, and a press inside the card does not bubble into a close.
  return (
    <View
      testID={testID}
      // The second press of a double click comes while it fades, and must neither repeat the first nor go through.
      pointerEvents={isFading ? "box-only" : "auto"}
      style={[styles.overlay, isFading && styles.faded]}
    >
      <Pressable
        accessibilityLabel={t("common.actions.dismiss")}
        // The keyboard has Escape for this.
        tabIndex={-1}
        onPress={onClose}
        style={styles.dismissArea}
      />
      <View
        ref={cardRef}
        role="dialog"
        aria-modal
        aria-label={header.title}
        tabIndex={-1}
        style={[styles.card, inlineDynamicStyle({ maxWidth: desktopMaxWidth, height: desktopHeight })]}
      >
        <SheetHeaderView header={header} onClose={onClose} />
        {scrollable ? (
          <View style={[styles.shrink, styles.scrollBody, bodyStyle]}>
            <ScrollView style={styles.shrink} contentContainerStyle={styles.grow}>
              <SheetContent style={[styles.grow, contentStyle]}>{children}</SheetContent>
            </ScrollView>
          </View>
        ) : (
          <View style={[body, bodyStyle]}>
            <SheetContent style={[body, contentStyle]}>{children}</SheetContent>
          </View>
        )}
        {footer && <SheetFooter style={footerContainerStyle}>{footer}</SheetFooter>}
      </View>
    </View>
  );
}

/**
 * The zero `minHeight` matters on the web, where a flex item otherwise refuses to become smaller
 * than its content. With 800 px to share, the card stops at 680; the body must then shrink for its
 * scroll view to scroll, or the card's `overflow` would cut off the rest.
 */
const styles = StyleSheet.create((theme) => ({
  overlay: {
    flex: 1,
    alignItems: "center",
    justifyContent: "center",
    padding: theme.spacing[6],
    backgroundColor: theme.colors.backdrop,
    _web: { transition: transition("opacity", "surface") },
  },
  faded: { opacity: 0 },
  dismissArea: { ...StyleSheet.absoluteFillObject, _web: { cursor: "default" } },
  card: {
    flexShrink: 1,
    minHeight: 0,
    width: "100%",
    maxHeight: "85%",
    overflow: "hidden",
    backgroundColor: theme.colors.surface1,
    borderRadius: theme.borderRadius.xl,
    borderWidth: theme.borderWidth[1],
    borderColor: theme.colors.surface2,
    _web: { outlineWidth: 0 },
  },
  scrollBody: { flexGrow: 1 },
  fill: { flex: 1, minHeight: 0 },
  shrink: { flexShrink: 1, minHeight: 0 },
  grow: { flexGrow: 1 },
}));

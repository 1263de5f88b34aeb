/*
 * Lays out a dialog's header, body and footer inside the bottom sheet, leaving room for the
 * keyboard and the safe area. The header's close button calls the owner's `onClose` directly,
 * while dragging down reaches it through the visibility handling of `BottomSheet`; either way the
 * owner has to answer by changing `visible`. The frame around it all follows the sheet's position
 * through shared values, so a drag resizes the content without rendering it again.
 */
import { BottomSheetScrollView, KEYBOARD_STATUS, useBottomSheetInternal } from "@gorhom/bottom-sheet";
import { View, type ViewProps } from "react-native";
import Animated, { useAnimatedStyle } from "react-native-reanimated";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { StyleSheet } from "react-native-unistyles";
import { inlineDynamicStyle } from "../controls/inline-dynamic-style";
import { useKeyboardVisibility } from "../keyboard/use-keyboard-visibility";
import type { AdaptiveModalSheetProps } from "./adaptive-modal-sheet-props";
import { BottomSheet } from "./bottom-sheet";
import { SheetHeaderView } from "./sheet-header";
import { getBottomSheetVisibleContentHeight, getCompactSheetSafeAreaPadding } from "./sheet-layout";
import { SheetContent, SheetFooter } from "./sheet-parts";
import { SheetScrollKit } from "./sheet-scroll-kit";

/**
 * Kept outside of the component so that the default is the same array in each drawing, not a new
 * list of heights.
 */
const defaultSnapPoints = ["65%", "90%"];

/** A dialog as a sheet from below. */
export default function CompactSheet({
  header,
  visible,
  onClose,
  isClosable,
  onDismiss,
  children,
  footer,
  footerContainerStyle,
  snapPoints = defaultSnapPoints,
  testID,
  scrollable = true,
  presentation,
  contentStyle,
  bodyStyle,
  sizeContentToCurrentSnapPoint = true,
  contextBridge,
}: AdaptiveModalSheetProps) {
  // `Boolean(footer)` follows the same test that decides below whether the footer is drawn, so the
  // bottom padding is worked out for the layout that really appears.
  const { footerPaddingBottom, contentPaddingBottom } = getCompactSheetSafeAreaPadding({
    isCompact: true,
    isKeyboardVisible: useKeyboardVisibility(visible),
    hasFooter: Boolean(footer),
    safeAreaBottom: useSafeAreaInsets().bottom,
  });
  // Sits on a view within the scrolled content, so the space at the bottom scrolls along and the
  // last row can be brought above it.
  const inset = inlineDynamicStyle({ paddingBottom: contentPaddingBottom ?? 0 });
  // The two frames are different component types: changing `sizeContentToCurrentSnapPoint` while
  // the sheet is open would mount the content anew and lose its state.
  const Frame = sizeContentToCurrentSnapPoint ? BottomSheetVisibleContent : View;
  return (
    <BottomSheet
      visible={visible}
      isClosable={isClosable}
      onClose={onClose}
      onDismiss={onDismiss}
      contextBridge={contextBridge}
      presentation={presentation}
      snapPoints={snapPoints}
      keyboardBehavior="extend"
      keyboardBlurBehavior="restore"
      label={header.title}
    >
      <Frame pointerEvents={pressesOn(visible)}>
        <SheetHeaderView header={header} onClose={onClose} testID={testID} />
        <View style={[styles.body, bodyStyle]}>
          {scrollable ? (
            <BottomSheetScrollView
              style={fill}
              contentContainerStyle={grow}
              showsVerticalScrollIndicator={false}
              keyboardShouldPersistTaps="handled"
            >
              <View style={[styles.grow, inset]}>
                <SheetContent style={[styles.grow, contentStyle]}>{children}</SheetContent>
              </View>
            </BottomSheetScrollView>
          ) : (
            <View style={[styles.fill, inset]}>
              <SheetContent style={[styles.fill, contentStyle]}>
                <SheetScrollKit>{children}</SheetScrollKit>
              </SheetContent>
            </View>
          )}
        </View>
        {footer && (
          <SheetFooter paddingBottom={footerPaddingBottom} style={footerContainerStyle}>
            {footer}
          </SheetFooter>
        )}
      </Frame>
    </BottomSheet>
  );
}

/**
 * As high as what is visible of the sheet, above the keyboard. Drawn down below its first height, the sheet takes its
 * content along as it is. All of this happens beside React, frame by frame.
 */
export function BottomSheetVisibleContent({ children, pointerEvents }: Pick<ViewProps, "children" | "pointerEvents">) {
  // The kit's hook throws outside of a sheet, so this component has to be drawn within one.
  const { animatedLayoutState, animatedDetentsState, animatedPosition, animatedKeyboardState } =
    useBottomSheetInternal();
  const visibleHeight = useAnimatedStyle(() => {
    const { containerHeight, handleHeight } = animatedLayoutState.get();
    // A negative height cannot be a real measure. Until both are there the content gets no height,
    // rather than one reckoned from such numbers.
    if (containerHeight < 0 || handleHeight < 0) return { height: 0 };
    const position = animatedPosition.get();
    const keyboard = animatedKeyboardState.get();
    // In a container of 800, a first height of 65% has its top at 280. Dragged down to 500, the
    // smaller of 500 and 280 keeps the content's height as it was at 280; drawn up to 80, the 80
    // counts and the content grows. Without detents the position stands for itself.
    const height = getBottomSheetVisibleContentHeight({
      containerHeight,
      contentPosition: Math.min(position, animatedDetentsState.get().detents?.[0] ?? position),
      handleHeight,
      keyboardHeight: keyboard.heightWithinContainer,
      isKeyboardVisible: keyboard.status === KEYBOARD_STATUS.SHOWN,
    });
    return { height };
  });
  return (
    <Animated.View pointerEvents={pointerEvents} style={[clipped, visibleHeight]}>
      {children}
    </Animated.View>
  );
}

/**
 * For the content of a sheet: while that goes down, the second press of a double click comes to another place of it,
 * and must neither do something there nor go through.
 */
export function pressesOn(visible: boolean): ViewProps["pointerEvents"] {
  // With "box-only" the frame itself still takes the press and its children get none; "none" would
  // let it fall through to what lies behind.
  return visible ? "auto" : "box-only";
}

// The kit's own views know nothing of themed styles.
const fill = { flex: 1, minHeight: 0 };
/**
 * Short content fills the scroll view's height, while longer content can still exceed it and
 * scroll.
 */
const grow = { flexGrow: 1 };
const clipped = { minHeight: 0, overflow: "hidden" } as const;

const styles = StyleSheet.create({ body: fill, fill, grow });

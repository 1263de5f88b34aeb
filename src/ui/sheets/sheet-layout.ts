interface SafeAreaOptions {
  isCompact: boolean;
  isKeyboardVisible: boolean;
  hasFooter: boolean;
  safeAreaBottom: number;
}

/** Which part of a sheet stays clear of the phone's lower edge. None does while the keyboard covers that. */
export function getCompactSheetSafeAreaPadding({
  isCompact,
  isKeyboardVisible,
  hasFooter,
  safeAreaBottom,
}: SafeAreaOptions): { footerPaddingBottom?: number; contentPaddingBottom?: number } {
  if (!isCompact || isKeyboardVisible || safeAreaBottom <= 0) return {};
  return hasFooter ? { footerPaddingBottom: safeAreaBottom } : { contentPaddingBottom: safeAreaBottom };
}

interface VisibleHeightOptions {
  containerHeight: number;
  /** The sheet's upper edge, from the container's top. */
  contentPosition: number;
  handleHeight: number;
  keyboardHeight: number;
  isKeyboardVisible: boolean;
}

/** How much of a sheet's content is in sight. */
export function getBottomSheetVisibleContentHeight({
  containerHeight,
  contentPosition,
  handleHeight,
  keyboardHeight,
  isKeyboardVisible,
}: VisibleHeightOptions): number {
  "worklet";
  const covered = isKeyboardVisible ? keyboardHeight : 0;
  return Math.max(0, containerHeight - contentPosition - handleHeight - covered);
}

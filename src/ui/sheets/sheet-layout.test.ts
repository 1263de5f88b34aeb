/*
 * Checks the sheet's layout sums on plain numbers, without drawing anything.
 */
import { expect, test } from "vitest";
import { getBottomSheetVisibleContentHeight, getCompactSheetSafeAreaPadding } from "./sheet-layout";

/**
 * Each row below changes at most one value of this.
 */
const phone = { isCompact: true, isKeyboardVisible: false, hasFooter: false, safeAreaBottom: 34 };

test.each([
  [{ ...phone, hasFooter: true }, { footerPaddingBottom: 34 }],
  [phone, { contentPaddingBottom: 34 }],
  [{ ...phone, isKeyboardVisible: true }, {}],
  [{ ...phone, isCompact: false }, {}],
  [{ ...phone, safeAreaBottom: 0 }, {}],
])("the phone's lower edge stays clear of %o", (options, padding) => {
  expect(getCompactSheetSafeAreaPadding(options)).toEqual(padding);
});

// The first row is 800 - 280 - 24 - 300 = 196. The second ignores the hidden keyboard's 300, and
// the third stops at 0 instead of -24.
test.each([
  [{ contentPosition: 280, isKeyboardVisible: true }, 196],
  [{ contentPosition: 280, isKeyboardVisible: false }, 496],
  [{ contentPosition: 800, isKeyboardVisible: false }, 0],
])("of a sheet at %o shows %i", (place, height) => {
  expect(
    getBottomSheetVisibleContentHeight({ containerHeight: 800, handleHeight: 24, keyboardHeight: 300, ...place }),
  ).toBe(height);
});

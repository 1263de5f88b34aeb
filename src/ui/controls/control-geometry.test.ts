/*
 * Checks the padding of text fields at several font sizes, and which interaction state wins when
 * several hold at once.
 */
import { expect, test } from "vitest";
import { buildTextStyles } from "../theme/text-styles";
import { lightTheme } from "../theme/themes";
import { createControlGeometry, getControlInteractionPhase } from "./control-geometry";

// The padding is what line and borders leave of the height, halved: (32 - 20 - 2) / 2 = 5 and (44
// - 20 - 2) / 2 = 11. A line of 30 uses up the small field, which leaves 0.
test.each([
  { base: 10, lineHeight: 15, sm: 7.5, md: 13.5 },
  { base: 14, lineHeight: 20, sm: 5, md: 11 },
  { base: 21, lineHeight: 30, sm: 0, md: 6 },
])("a field keeps its height around text of size $base", ({ base, lineHeight, sm, md }) => {
  const geometry = createControlGeometry({ ...lightTheme, text: buildTextStyles({ ...lightTheme.fontSize, base }) });
  expect(geometry.formTextInputSm).toMatchObject({ fontSize: base, lineHeight, paddingVertical: sm, minHeight: 32 });
  expect(geometry.formTextInputMd).toMatchObject({ fontSize: base, lineHeight, paddingVertical: md, minHeight: 44 });
});

test("what a control answers to", () => {
  expect(getControlInteractionPhase({ disabled: true, hovered: true, focused: true, pressed: true })).toBe("rest");
  expect(getControlInteractionPhase({ hovered: true, open: true })).toBe("active");
  expect(getControlInteractionPhase({ hovered: true })).toBe("hover");
  expect(getControlInteractionPhase({})).toBe("rest");
});

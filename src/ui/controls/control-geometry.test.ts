import { expect, test } from "vitest";
import { lightTheme } from "../theme/themes";
import { createControlGeometry, getControlInteractionPhase } from "./control-geometry";

test.each([
  { base: 10, lineHeight: 14, sm: 8, md: 14 },
  { base: 14, lineHeight: 20, sm: 5, md: 11 },
  { base: 15, lineHeight: 21, sm: 4.5, md: 10.5 },
  { base: 21, lineHeight: 29, sm: 0.5, md: 6.5 },
])("a field keeps its height around text of size $base", ({ base, lineHeight, sm, md }) => {
  const geometry = createControlGeometry({ ...lightTheme, fontSize: { ...lightTheme.fontSize, base } });
  expect(geometry.formTextInputSm).toMatchObject({ fontSize: base, lineHeight, paddingVertical: sm, minHeight: 32 });
  expect(geometry.formTextInputMd).toMatchObject({ fontSize: base, lineHeight, paddingVertical: md, minHeight: 44 });
});

test("what a control answers to", () => {
  expect(getControlInteractionPhase({ disabled: true, hovered: true, focused: true, pressed: true })).toBe("rest");
  expect(getControlInteractionPhase({ hovered: true, open: true })).toBe("active");
  expect(getControlInteractionPhase({ hovered: true })).toBe("hover");
  expect(getControlInteractionPhase({})).toBe("rest");
});

/*
 * Draws the preview with a typed size and reads the computed style of its text, for a common size,
 * for zero and for a huge one.
 */
import { render, screen } from "@testing-library/react";
import { expect, test } from "vitest";
import "@/i18n/i18n";
import "@/ui/register-themes";
import { AppearancePreview } from "./appearance-preview";

test.each([
  ["17", "17px", "24px"],
  ["0", "1px", "1px"],
  ["151515", "100px", "140px"],
])("a size of %s is shown as far as phones can draw it", (contentSize, fontSize, lineHeight) => {
  render(<AppearancePreview contentSize={contentSize} />);
  // The prose has to stay the first child of the picture.
  const prose = screen.getByRole("img").firstElementChild!;
  expect(getComputedStyle(prose)).toMatchObject({ fontSize, lineHeight });
});

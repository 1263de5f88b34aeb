/*
 * Checks in a rendered row that an arrow key moves the focus to the next swatch and that the space
 * key then chooses it.
 */
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import "@/i18n/i18n";
import "../register-themes";
import { WorkspaceLabelSwatchRow } from "./workspace-label-swatch-row";

test("the keyboard chooses a colour as among any radio buttons", () => {
  const onChange = vi.fn<(color: string) => void>();
  render(<WorkspaceLabelSwatchRow value={undefined} onChange={onChange} />);
  const [first, second] = screen.getAllByRole("radio");
  first!.focus();
  fireEvent.keyDown(first!, { key: "ArrowRight" });
  expect(document.activeElement).toBe(second);
  fireEvent.keyDown(second!, { key: " " });
  // Once in total: moving with the arrow must not choose a colour by itself.
  expect(onChange).toHaveBeenCalledOnce();
});

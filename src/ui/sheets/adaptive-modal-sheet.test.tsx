/*
 * Opens the dialog at one window width, types into it, crosses to the other width, then closes and
 * reopens it. While open it must keep its form, because swapping sheet and card would mount a new
 * input and lose the text; only the reopening picks the form anew. The mocked sheet is a bare
 * section, so the dialog role shows which form is drawn.
 */
import { fireEvent, render, screen } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";
import "@/i18n/i18n";
import "../register-themes";
import { AdaptiveModalSheet } from "./adaptive-modal-sheet";
import type { AdaptiveModalSheetProps } from "./adaptive-modal-sheet-props";

// The real one needs a layout to show anything.
vi.mock("./compact-sheet", () => ({
  default: ({ visible, children }: AdaptiveModalSheetProps) => visible && <section>{children}</section>,
}));

afterEach(() => vi.unstubAllGlobals());

function setWidth(width: number) {
  vi.stubGlobal("visualViewport", { width, height: 800, scale: 1 });
  fireEvent(window, new Event("resize"));
}

const dialog = (visible: boolean) => (
  <AdaptiveModalSheet header={{ title: "Form" }} visible={visible} onClose={() => {}}>
    <input />
  </AdaptiveModalSheet>
);

test.each([
  { before: 390, after: 844 },
  { before: 844, after: 390 },
])("what was typed at $before px is there at $after px; the next dialog fits the window", async ({ before, after }) => {
  setWidth(before);
  const { rerender } = render(dialog(true));
  fireEvent.change(await screen.findByRole("textbox"), { target: { value: "half-typed" } });
  setWidth(after);
  expect(screen.getByRole<HTMLInputElement>("textbox").value).toBe("half-typed");
  rerender(dialog(false));
  rerender(dialog(true));
  await screen.findByRole("textbox");
  // At 844 px the card answers to the role and title; at 390 px the query gives null.
  expect(screen.queryByRole("dialog", { name: "Form" }) !== null).toBe(after === 844);
});

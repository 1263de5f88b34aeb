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

test("a phone that is turned on its side keeps what was typed in a sheet; the next one fits the window", async () => {
  setWidth(390);
  const { rerender } = render(dialog(true));
  fireEvent.change(await screen.findByRole("textbox"), { target: { value: "half-typed" } });
  setWidth(844);
  expect(screen.getByRole<HTMLInputElement>("textbox").value).toBe("half-typed");
  rerender(dialog(false));
  rerender(dialog(true));
  expect(screen.getByRole("dialog", { name: "Form" })).toBeTruthy();
});

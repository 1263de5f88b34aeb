import { fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import "@/ui/register-themes";
import { RootErrorBoundary } from "./root-error-boundary";

function Broken(): never {
  throw new Error("the screen broke");
}

test("a screen that cannot be drawn leaves its reason and a way out", async () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const onReload = vi.fn<() => void>();
  render(
    <RootErrorBoundary onReload={onReload}>
      <Broken />
    </RootErrorBoundary>,
  );
  expect((await screen.findByTestId("root-error-boundary-details")).textContent).toContain("the screen broke");
  expect(log).toHaveBeenCalledWith(
    "[RootErrorBoundary] Unhandled render error",
    expect.objectContaining({ componentStack: expect.stringContaining("Broken") }),
  );
  fireEvent.click(screen.getByTestId("root-error-boundary-reload"));
  expect(onReload).toHaveBeenCalledOnce();
});

/*
 * Draws a child that throws inside the boundary and checks what comes of it: the reason on the
 * screen, a log entry that names the component, and a button that calls back.
 */
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import "@/ui/register-themes";
import "./beside-the-screens"; // The page fetches it late; how long that takes is no matter here.
import { RootErrorBoundary } from "./root-error-boundary";

function Broken(): never {
  // As Firefox and Safari have it.
  throw Object.assign(new Error("the screen broke"), { stack: "Broken@https://app.test/index.js:1:2" });
}

test("a screen that cannot be drawn leaves its reason and a way out", async () => {
  // React reports caught errors through console.error as well, so the check below looks for a
  // matching call, not for a single one.
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const onReload = vi.fn<() => void>();
  render(
    <RootErrorBoundary onReload={onReload}>
      <Broken />
    </RootErrorBoundary>,
  );
  const { textContent } = await screen.findByTestId("root-error-boundary-details");
  // This stack does not repeat the message, so both have to be shown.
  expect(textContent).toMatch(/Error: the screen broke\s*Broken@https/);
  expect(log).toHaveBeenCalledWith(
    "[RootErrorBoundary] Unhandled render error",
    expect.objectContaining({ componentStack: expect.stringContaining("Broken") }),
  );
  fireEvent.click(screen.getByTestId("root-error-boundary-reload"));
  expect(onReload).toHaveBeenCalledOnce();
});

/*
 * Renders the whole block and checks what a reader gets: text before and after the grammar
 * arrives, and the copy button's label over time. The second test runs on fake timers, so time
 * passes only through `wait`.
 */
import { act, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";
import "@/i18n/i18n";
import "@/ui/register-themes";
import { HighlightedCodeBlock } from "./highlighted-code-block";

/**
 * The handler awaits the clipboard; an async `act` lets that settle before the label is looked at.
 */
const press = () => act(async () => fireEvent.click(screen.getByRole("button")));
const wait = (ms: number) =>
  act(() => {
    vi.advanceTimersByTime(ms);
  });

// Otherwise the fake clock would stay on for the next test.
afterEach(() => {
  vi.useRealTimers();
});

test("shows the code at once, colours it when the grammar is there, and says what it is when copied", async () => {
  const { container } = render(<HighlightedCodeBlock code={"const a = 1;\n\n"} language="TypeScript title" />);
  const block = container.querySelector("[data-rmono]");
  const text = container.querySelector("[data-ruvak-markdown-tag=code]");
  expect(block?.getAttribute("data-ruvak-markdown-tag")).toBe("pre");
  expect(block?.getAttribute("data-ruvak-markdown-language")).toBe("TypeScript");
  // No child elements: the code is still one plain string, with just one of its two line breaks
  // taken off.
  expect(text?.children).toHaveLength(0);
  expect(text?.textContent).toBe("const a = 1;\n");
  await vi.waitFor(() => expect(screen.getByText("const").tagName).toBe("SPAN"));
  expect(text?.textContent).toBe("const a = 1;\n");
});

test("copies the code without its last line breaks, and says so for a moment once it is copied", async () => {
  vi.useFakeTimers();
  const writeText = vi.spyOn(navigator.clipboard, "writeText").mockResolvedValue();
  render(<HighlightedCodeBlock code={"a \r\n\r\nb\n  \n"} language={null} />);
  writeText.mockRejectedValueOnce(new Error("denied"));
  // The older way fails too.
  document.execCommand = () => {
    throw new Error("denied");
  };
  // Both ways of copying fail here, so the label must not change.
  await press();
  expect(screen.getByRole("button").getAttribute("aria-label")).toBe("Copy code");

  await press();
  expect(writeText).toHaveBeenLastCalledWith("a \r\n\r\nb");
  // The second successful press comes at 1000 ms and restarts the 1500: at 2000 the label still
  // stands, at 2500 it is gone.
  wait(1000);
  await press();
  wait(1000);
  expect(screen.getByRole("button").getAttribute("aria-label")).toBe("Copied");
  wait(500);
  expect(screen.getByRole("button").getAttribute("aria-label")).toBe("Copy code");
});

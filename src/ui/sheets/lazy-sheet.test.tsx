import { act, render } from "@testing-library/react";
import { Suspense } from "react";
import { expect, test } from "vitest";
import { lazySheet } from "./lazy-sheet";

test("a sheet that was fetched ahead is there with its first drawing", async () => {
  const { Sheet, useAhead } = lazySheet(async () => ({ default: ({ text }: { text: string }) => text }));
  function Owner({ isOpen }: { isOpen: boolean }) {
    useAhead(true);
    return <Suspense fallback="Later">{isOpen && <Sheet text="Now" />}</Suspense>;
  }
  const { container, rerender } = render(<Owner isOpen={false} />);
  await act(async () => {});
  rerender(<Owner isOpen />);
  expect(container.textContent).toBe("Now");
});

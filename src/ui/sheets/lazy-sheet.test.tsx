/*
 * Checks both ways a lazily loaded sheet can appear: at once when its code was fetched ahead, or
 * after the Suspense fallback while loading is retried.
 */
import { act, render } from "@testing-library/react";
import { Suspense } from "react";
import { expect, test, vi } from "vitest";
import { lazySheet } from "./lazy-sheet";

test("a sheet that was fetched ahead is there with its first drawing", async () => {
  const { Sheet, useAhead } = lazySheet(async () => ({ default: ({ text }: { text: string }) => text }));
  function Owner({ isOpen }: { isOpen: boolean }) {
    useAhead(true);
    return <Suspense fallback="Later">{isOpen && <Sheet text="Now" />}</Suspense>;
  }
  const { container, rerender } = render(<Owner isOpen={false} />);
  // Lets the fetch started by the effect finish, since `Sheet` chooses between loaded code and
  // `lazy` when it first mounts.
  await act(() => new Promise((resolve) => setTimeout(resolve)));
  rerender(<Owner isOpen />);
  // Read without waiting: going through `lazy` would show "Later" here.
  expect(container.textContent).toBe("Now");
});

test("a sheet whose code does not come at first is waited for, and costs nothing around it", async () => {
  vi.useFakeTimers();
  vi.spyOn(console, "warn").mockReturnValue();
  let isHostAway = true;
  const { Sheet } = lazySheet(async () => {
    if (isHostAway) throw new Error("The host is away");
    return { default: () => "Here" };
  });
  const { container } = render(
    <Suspense fallback="Later">
      <Sheet />
    </Suspense>,
  );
  // The failed loads must leave the fallback standing instead of throwing into the tree.
  await act(() => vi.advanceTimersByTimeAsync(1000));
  expect(container.textContent).toBe("Later");
  isHostAway = false;
  await act(() => vi.advanceTimersByTimeAsync(5000));
  expect(container.textContent).toBe("Here");
  vi.useRealTimers();
});

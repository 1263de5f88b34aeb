/*
 * Takes one page through a failed fetch, a retry and a second mount, with a loader that rejects
 * its first call alone.
 */
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import "@/i18n/i18n";
import "./register-themes";
import { latePage } from "./late-page";

const Greeting = ({ name }: { name: string }) => `Hello ${name}`;

test("a page whose code does not come can be tried again, and is there at once the next time", async () => {
  vi.spyOn(console, "error").mockReturnValue();
  const load = vi.fn<() => Promise<typeof Greeting>>(async () => Greeting);
  load.mockRejectedValueOnce(new Error("Offline"));
  const Page = latePage(load);
  const { unmount } = render(<Page name="Ana" />);
  fireEvent.click(await screen.findByRole("button", { name: "Retry" }));
  await screen.findByText("Hello Ana");
  unmount();
  // Read without waiting: the text must be there with the first drawing.
  expect(render(<Page name="Ben" />).container.textContent).toBe("Hello Ben");
  // The failure and the retry; the second mount loads nothing.
  expect(load).toHaveBeenCalledTimes(2);
});

/*
 * Checks that a community link carries a real address, while a click on it is handled by the app
 * and not by the page.
 */
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { SOURCE_URL } from "@/navigation/product-pages";
import { FakeApp } from "../../../../tests/fakes/app";
import { CommunityLinks } from "./community-links";

/**
 * vi.mock is moved above the imports, so the function that its factory uses has to be created up
 * there too.
 */
const open = vi.hoisted(() => vi.fn<() => Promise<void>>(async () => {}));
vi.mock("@/device/open-external-url", () => ({ openExternalUrl: open }));

test("a link is a real one, which browsers press with Enter, and the app alone follows it", () => {
  render(<CommunityLinks />, { wrapper: FakeApp });
  const link = screen.getByRole<HTMLAnchorElement>("link", { name: "Star" });
  expect(link.href).toBe(SOURCE_URL);
  // fireEvent gives false when a handler called preventDefault.
  expect(fireEvent.click(link)).toBe(false);
  expect(open).toHaveBeenCalledExactlyOnceWith(SOURCE_URL);
});

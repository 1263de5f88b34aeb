/*
 * Renders the dialog for adding a host by address and checks that its checkbox can be ticked from
 * the keyboard.
 */
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { FakeApp } from "../../../tests/fakes/app";
import { AddHostModal } from "./add-host-modal";

vi.mock("@/host-runtime/use-hosts", () => ({
  useHosts: () => [],
  useHostMutations: () => ({}),
  useDoesPageWantPassword: () => false,
}));

test("the space bar ticks a checkbox", async () => {
  render(<AddHostModal visible onClose={() => {}} />, { wrapper: FakeApp });
  const checkbox = await screen.findByRole("checkbox", { name: "Use SSL" });
  fireEvent.keyDown(checkbox, { key: " " });
  expect(checkbox.getAttribute("aria-checked")).toBe("true");
});

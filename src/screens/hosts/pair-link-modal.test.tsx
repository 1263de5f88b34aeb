/*
 * Checks which message the pairing form shows when an attempt fails. The hook that pairs is
 * replaced by a mock that rejects with a chosen error, and the text is read from the element with
 * the alert role.
 */
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { DaemonConnectionTestError } from "@/host-runtime/clients/connection-probe";
import { i18n } from "@/i18n/i18n";
import { FakeApp } from "../../../tests/fakes/app";
import { PairLinkModal } from "./pair-link-modal";

const pair = vi.fn<() => Promise<never>>();
vi.mock("@/host-runtime/use-hosts", () => ({
  useHosts: () => [],
  useHostMutations: () => ({ probeAndUpsertConnectionFromOfferUrl: pair }),
}));
vi.mock("@/device/show-alert", () => ({ showAlert: () => {} }));

/**
 * The rejection is queued before the click, because the click starts the attempt that uses it up.
 */
async function messageAfter(failure: Error) {
  pair.mockRejectedValueOnce(failure);
  fireEvent.click(await screen.findByRole("button", { name: "Pair" }));
  return (await screen.findByRole("alert")).textContent;
}

test("a relay that can't be reached is no fault of an address, and another failure speaks for itself", async () => {
  render(<PairLinkModal visible initialUrl="relay://a:1?serverId=desk&key=k" onClose={() => {}} />, {
    wrapper: FakeApp,
  });
  const unreachable = new DaemonConnectionTestError("", { reason: "ECONNREFUSED", lastError: null });
  // The link has no separate hostname to show, so the first line falls back on its server id,
  // "desk".
  const lines = ["Couldn't connect to desk", i18n.t("pairing.link.errors.unreachable"), "Details: ECONNREFUSED"];
  expect(await messageAfter(unreachable)).toBe(lines.join("\n"));
  expect(await messageAfter(new Error("Another host answers."))).toBe("Another host answers.");
});

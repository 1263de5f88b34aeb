/*
 * Checks what the pairing section shows before a host has told its features and after it turns out
 * to lack the pairing offer.
 */
import { act, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { i18n } from "@/i18n/i18n";
import { sessionStore } from "@/session/session-store";
import { FakeApp } from "../../../../tests/fakes/app";
import { PairDeviceSection } from "./pair-device-section";

// The client is made once, outside the hook, so that each render gets the same object.
vi.mock("@/host-runtime/use-host-runtime", () => {
  const client = { getLastServerInfoMessage: () => null };
  return {
    useHostRuntimeClient: () => client,
    useHostRuntimeConnectionStatus: () => "online",
    useHostRuntimeIsConnected: () => false,
  };
});

test("a host says what it can do while its offer is awaited, and an old one has none to wait for", () => {
  const { initializeSession, updateSessionServerInfo } = sessionStore.getState();
  // Without server info the host counts neither as able nor as too old, so the section waits.
  initializeSession("s", null);
  render(<PairDeviceSection serverId="s" onClose={() => {}} />, { wrapper: FakeApp });
  const loading = i18n.t("pairing.device.loadingOffer");
  expect(screen.queryByText(loading)).not.toBeNull();
  // Server info that names no features marks the host as too old, which ends the waiting and asks
  // for an update.
  act(() => updateSessionServerInfo("s", { serverId: "s" }));
  expect(screen.queryByText(loading)).toBeNull();
  expect(screen.queryByText(i18n.t("pairing.device.updateRequired"))).not.toBeNull();
});

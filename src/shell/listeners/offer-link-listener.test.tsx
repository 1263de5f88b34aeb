/*
 * Follows offer links through OfferLinkListener into a real host store, first as the launch link
 * and then as changes of the address in the open page. The question to the person, the router and
 * the launch link are mocked. The steps build on each other: the call counts run on through the
 * whole test, and each link meets the hosts left by the one before.
 */
import { act, render } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { buildConnectionOfferUrl } from "@/protocol/connection-offer";
import { createHostStoreOptions } from "../../../tests/fakes/host-store-options";
import { OfferLinkListener } from "./offer-link-listener";

const app = vi.hoisted(() => ({
  launchUrl: "",
  replace: vi.fn<(route: string) => void>(),
  confirm: vi.fn<(question: { message: string }) => Promise<boolean>>(),
}));
vi.mock("expo-constants", () => ({ default: {} }));
vi.mock("expo-router", () => ({ router: { replace: app.replace } }));
vi.mock("@/device/confirm-dialog", () => ({ confirmDialog: app.confirm }));
vi.mock("expo-linking", () => ({ getInitialURL: async () => app.launchUrl }));

/** As when someone puts the link into the address bar of the open page. */
function open(link: string): void {
  // Setting the hash loads nothing and fires hashchange, but only if it differs from the present
  // one.
  location.hash = new URL(link, location.href).hash;
}

const store = getHostRuntimeStore(createHostStoreOptions());
/**
 * The key is one byte repeated 32 times, so another number gives the same host id with another
 * key.
 */
const linkTo = (serverId: string, key: number) =>
  buildConnectionOfferUrl(location.origin, {
    v: 2,
    serverId,
    daemonPublicKeyB64: btoa(String.fromCharCode(key).repeat(32)),
    relay: { endpoint: "relay.test:443" },
  });
const connectionCounts = () => store.getHosts().map(({ serverId, connections }) => [serverId, connections.length]);
/**
 * Lets one round of timers pass, for checks that nothing happened, where there is no change to
 * wait for.
 */
const settle = () => act(() => new Promise((resolve) => setTimeout(resolve)));

test("a link from outside changes the hosts only when the person says so", async () => {
  const warn = vi.spyOn(console, "warn").mockReturnValue();
  app.confirm.mockResolvedValue(true);
  // Has to be set before the first render, which asks for it.
  app.launchUrl = linkTo("new", 1);
  const { unmount } = render(<OfferLinkListener />);
  await vi.waitFor(() => expect(app.replace).toHaveBeenCalledWith("/open-project"));
  expect(connectionCounts()).toEqual([["new", 1]]);
  expect(app.confirm.mock.calls).toEqual([
    [expect.objectContaining({ message: expect.stringMatching(/adds the host new.*relay\.test:443/) })],
  ]);

  // The same host again: nothing to ask.
  open(linkTo("new", 1));
  await vi.waitFor(() => expect(app.replace).toHaveBeenCalledTimes(2));
  expect(app.confirm).toHaveBeenCalledOnce();

  // Declined: another key may lead to someone else. White space around the id does not make it another host.
  app.confirm.mockResolvedValue(false);
  open(linkTo(" new ", 2));
  await vi.waitFor(() => expect(app.confirm).toHaveBeenCalledTimes(2));
  // The question names the host without the spaces and speaks of a change, so " new " was matched
  // with the known host.
  expect(app.confirm.mock.lastCall?.[0].message).toContain("changes new");

  open("#other");
  open("#offer=nonsense");
  // Only the broken offer warns; a hash that is no offer is passed over in silence.
  await vi.waitFor(() => expect(warn).toHaveBeenCalledOnce());
  // Also covers the declined offer: there is still one host with one connection.
  expect(connectionCounts()).toEqual([["new", 1]]);

  // A reload after a crash asks for the launch link again.
  await act(() => store.removeHost("new"));
  unmount();
  render(<OfferLinkListener />);
  await settle();
  // Both counts are as before and the removed host stays away, so the launch link was not followed
  // a second time.
  expect(app.confirm).toHaveBeenCalledTimes(2);
  expect(app.replace).toHaveBeenCalledTimes(2);
  expect(store.getHosts()).toEqual([]);
});

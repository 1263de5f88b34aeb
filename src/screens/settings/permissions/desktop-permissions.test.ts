/*
 * Checks how replies from the shell and the browser become a status, with fakes in place of both.
 * Tables cover the reading of each permission, and the last test covers asking for the microphone.
 * The details are matched by words of the English texts, so rewording those can fail a test.
 */
import { expect, test, vi } from "vitest";
import {
  createDesktopPermissions,
  type DesktopPermissionDeps,
  type NavigatorFacility,
  type NotificationFacility,
} from "./desktop-permissions";

/**
 * By default there is a page with no shell, no notifications and no navigator. A test adds what it
 * is about, and the other permission settles as "unavailable" without getting in the way.
 */
const build = (deps: Partial<DesktopPermissionDeps>) =>
  createDesktopPermissions({
    isWeb: true,
    getDesktopHost: () => null,
    getNotification: () => null,
    getNavigator: () => null,
    ...deps,
  });
/**
 * The name can be set because the code under test tells refusals apart by the name of the error,
 * not by its message.
 */
const fail = (message: string, name = "Error") => Promise.reject(Object.assign(new Error(message), { name }));

// The first two rows show that a clear yes or no from the shell outweighs the page: true beats
// "denied", and false beats "granted". In the others the shell fails or answers with something
// that is not a boolean, so the page decides, and without a page there is nothing left to ask.
test.each<[shell: () => Promise<unknown>, page: NotificationFacility | null, state: string, detail: RegExp]>([
  [async () => true, { permission: "denied" }, "granted", /can send/],
  [async () => false, { permission: "granted" }, "unavailable", /doesn't support/],
  [() => fail("gone"), { permission: "default" }, "prompt", /not asked/],
  [async () => ["malformed"], { permission: "odd" }, "unknown", /odd/],
  [() => fail("gone"), null, "unavailable", /doesn't offer/],
])("notifications %#: %s", async (isSupported, page, state, detail) => {
  const permissions = build({
    getDesktopHost: () => ({ notification: { isSupported } }),
    getNotification: () => page,
  });
  const { notifications } = await permissions.getDesktopPermissionSnapshot();
  expect(notifications).toEqual({ state, detail: expect.stringMatching(detail) });
});

const getUserMedia = async () => ({ getTracks: () => [] });
// The last two rows differ in the message alone: a known refusal to answer gets a general text,
// while any other failure shows its own message.
test.each<[browser: NavigatorFacility, state: string, detail: RegExp]>([
  [{}, "unavailable", /doesn't offer/],
  [{ mediaDevices: { getUserMedia } }, "unknown", /once you use it/],
  [{ permissions: { query: async () => ({ state: "denied" }) } }, "denied", /blocked/],
  [{ permissions: { query: async () => null } }, "unknown", /unknown state: unknown/],
  [{ permissions: { query: () => fail("Illegal invocation") } }, "unknown", /once you use it/],
  [{ permissions: { query: () => fail("gone") } }, "unknown", /: gone/],
])("the microphone %#: %s", async (browser, state, detail) => {
  const { microphone } = await build({ getNavigator: () => browser }).getDesktopPermissionSnapshot();
  expect(microphone).toEqual({ state, detail: expect.stringMatching(detail) });
});

/**
 * The query replies "granted" throughout, so any other result in these cases comes from the
 * request itself.
 */
const askToListen = (listen: NonNullable<NavigatorFacility["mediaDevices"]>["getUserMedia"]) =>
  build({
    getNavigator: () => ({
      mediaDevices: { getUserMedia: listen },
      permissions: { query: async () => ({ state: "granted" }) },
    }),
  }).requestDesktopPermission({ kind: "microphone" });

// Two tracks are handed out and two stops expected, so stopping just the first would fail. The
// refusals carry an empty message, which leaves the name as the one thing to go by. "busy" has an
// ordinary name and so ends as "unknown" with its message kept.
test("who is asked for the microphone is not listened to, and a refusal has its reason", async () => {
  const stop = vi.fn<() => void>();
  expect(await askToListen(async () => ({ getTracks: () => [{ stop }, { stop }] }))).toMatchObject({
    state: "granted",
  });
  expect(stop).toHaveBeenCalledTimes(2);
  expect(await askToListen(() => fail("", "NotAllowedError"))).toMatchObject({ state: "denied" });
  expect(await askToListen(() => fail("", "NotFoundError"))).toMatchObject({ state: "unavailable" });
  const detail: unknown = expect.stringContaining("busy");
  expect(await askToListen(() => fail("busy"))).toMatchObject({ state: "unknown", detail });
});

/*
 * Checks that the saved list of hosts survives failing storage, a reload in the middle of a write,
 * and several windows that write to the same device. `prepareDevice` fills one storage and one set
 * of credentials, and every `start` on it boots another store over those two, which serves as a
 * restart in some tests and as a second window in others. A test compares what a store shows with
 * what stands in the stored text, because the two may differ while a write is under way or after
 * it has failed. Failures are brought about by spies on the storage or credentials of that one
 * device. Each store that was started is emptied of its hosts after the test.
 */
import { afterEach, expect, test, vi } from "vitest";
import { createHostStoreOptions } from "../../../tests/fakes/host-store-options";
import type { HostRuntimeDeps } from "../clients/host-runtime-deps";
import { createHostConnection } from "../hosts/host-connection";
import { createHostRuntimeStore, type HostRuntimeStore } from "./host-runtime-store";

// What becomes of the saved hosts when the device's storage fails. No daemon answers at any address.

vi.mock("@/device/key-value-store", async () => {
  // Imported inside the factory because `vi.mock` is hoisted above the imports of the file, so a
  // name imported at the top could not be relied on here.
  const { createMemoryStore: create } = await import("../../../tests/fakes/memory-store");
  return { keyValueStore: create() };
});
vi.mock("@/device/secret-store", () => ({ secretStore: {} }));
vi.mock("@/device/confirm-dialog", () => ({}));
vi.mock("expo-constants", () => ({ default: {} }));

const key = "@ruvak:daemon-registry";
const failure = new Error("Storage failed");

const stores: HostRuntimeStore[] = [];
/**
 * Keeps expected failures out of the output, and lets a test wait for a background write that has
 * failed. `mockClear` below forgets only the calls, so the silence lasts for all the tests.
 */
const logged = vi.spyOn(console, "error").mockImplementation(() => {});
afterEach(async () => {
  // `splice(0)` empties the array as well, so in the next test `stores[0]` is the first store that
  // this test has started.
  for (const store of stores.splice(0)) for (const { serverId } of store.getHosts()) await store.removeHost(serverId);
  logged.mockClear();
});

/** A device that has these hosts and passwords, on which the app can be started more than once. */
function prepareDevice(records: unknown, passwords: Record<string, string> = {}) {
  const options = createHostStoreOptions({ [key]: JSON.stringify(records) }, passwords);
  const { storage, credentials } = options;
  async function start(deps?: Partial<HostRuntimeDeps>): Promise<HostRuntimeStore> {
    const store = createHostRuntimeStore({ ...options, deps: { ...options.deps, ...deps } });
    stores.push(store);
    await store.boot();
    return store;
  }
  // Reads the entries themselves instead of calling `getItem`, so it still gives the stored text
  // when a test makes `getItem` fail.
  return { storage, credentials, start, text: () => storage.entries.get(key)! };
}

const direct = (endpoint: string) => ({ type: "directTcp" as const, endpoint, useTls: false });
const times = { createdAt: "2026-01-01T00:00:00Z", updatedAt: "2026-01-01T00:00:00Z" };
/**
 * `more` is spread last, so a test can replace the connections. There is no label unless the test
 * gives one.
 */
const record = (serverId: string, more: object = {}) => ({
  serverId,
  connections: [direct(`${serverId}:1`)],
  ...times,
  ...more,
});
const connection = createHostConnection(direct("new:1"));
const shown = (store: HostRuntimeStore) => store.getHosts().map(({ serverId, password }) => [serverId, password]);

test("loads what it can use, and leaves alone what only a newer version can use", async () => {
  const pigeon = { type: "carrierPigeon", loft: 4 };
  const newer = record("newer", { connections: [pigeon] });
  const more = {
    mood: "good",
    appearance: { color: "plaid", hat: "bowler" },
    connections: [pigeon, { ...direct("attic:1"), ring: 7 }],
  };
  // Three outcomes are covered: `one` and `two` are loaded, `newer` is not shown but must still be
  // in the text after later writes, and the remaining records are gone from it by then.
  const device = prepareDevice([
    record("one", more),
    record("useless", { connections: [{ type: "directSocket", path: " " }] }),
    record("local:1"),
    record("__proto__"),
    record("constructor", { connections: [pigeon] }),
    newer,
    record("two", more),
  ]);
  const store = await device.start();
  expect(shown(store)).toEqual([
    ["one", undefined],
    ["two", undefined],
  ]);
  await store.renameHost("two", "Second");
  await store.setHostBadgeDisplay("two", "name");
  // This resolves before its write has finished. The awaited rename after it writes the whole
  // list, so the text can be compared without waiting for anything else.
  await store.upsertHostConnection({ serverId: "two", connection });
  await store.renameHost("two", "2");
  const { appearance, connections } = more;
  const kept = connections.toReversed(); // What this version cannot use stands last.
  expect(JSON.parse(device.text())).toMatchObject([
    { ...more, serverId: "one", connections: kept },
    {
      ...more,
      serverId: "two",
      label: "2",
      appearance: { ...appearance, badgeDisplay: "name" },
      connections: [kept[0], connection, pigeon],
    },
    newer,
  ]);
});

test("a list that cannot be read is never written over: it comes back with the next change that can read it", async () => {
  const device = prepareDevice([record("one", { label: "First" })]);
  const before = device.text();
  // Fails on every read until `mockRestore`, not just the first, since each change tries to read
  // the list again as long as that has not worked.
  const read = vi.spyOn(device.storage, "getItem").mockRejectedValue(failure);
  const store = await device.start();
  expect([store.getHostRegistryStatus(), shown(store)]).toEqual(["ready", []]);
  await store.upsertHostConnection({ serverId: "new", connection });
  await expect(store.renameHost("new", "New")).rejects.toThrow("have not been read");
  expect([shown(store), device.text()]).toEqual([[["new", undefined]], before]);

  read.mockRestore();
  // With storage readable again, this call first reads `one` and joins it with `new`, and only
  // then adds the connection. That is why `one` keeps its label and ends up with two connections.
  await store.upsertHostConnection({ serverId: "one", connection: createHostConnection(direct("other:1")) });
  await store.renameHost("new", "New");
  expect(store.getHosts().map(({ label, connections }) => [label, connections.length])).toEqual([
    ["First", 2],
    ["New", 1],
  ]);
  expect(JSON.parse(device.text())).toEqual(store.getHosts());
});

test("a host that is added while the saved ones are still being read joins them", async () => {
  const device = prepareDevice([record("one")]);
  const booting = device.start();
  // `start` pushes its store before it first awaits, so the store is already here while `boot` is
  // still running.
  await stores[0]!.upsertHostConnection({ serverId: "new", connection });
  expect(shown(await booting)).toEqual([
    ["one", undefined],
    ["new", undefined],
  ]);
});

test("a new host is there after a reload, though its password was still being kept", async () => {
  const device = prepareDevice([]);
  const store = await device.start();
  // A promise that never settles holds the first store in the middle of keeping the password. Only
  // this one call is affected, so the second start works normally.
  vi.spyOn(device.credentials, "set").mockReturnValueOnce(new Promise(() => {}));
  void store.upsertHostConnection({ serverId: "new", connection, password: "hush" });
  await vi.waitFor(() => expect(device.credentials.set).toHaveBeenCalled());
  expect(device.text()).not.toContain("hush");
  expect(shown(await device.start())).toEqual([["new", undefined]]);
  stores.shift(); // It would wait for the password for good.
});

test("windows leave alone what only another one has changed", async () => {
  const device = prepareDevice(
    ["one", "two", "three"].map((id) => record(id)),
    { three: "p-three" },
  );
  const [store, other] = [await device.start(), await device.start()];
  const saved = () => JSON.parse(device.text()) as object[];
  await other.upsertHostConnection({ serverId: "new", connection });
  await other.renameHost("two", "Second");
  await other.removeHost("three");
  await store.removeHost("one");
  await store.setHostColor("two", "red");
  const two = { serverId: "two", label: "Second", appearance: { color: "red" } };
  // `store` still has `three` and the old name of `two` in its own list, yet its writes neither
  // bring `three` back nor undo the name. Of `two`, only the color comes from here.
  expect(saved()).toMatchObject([two, { serverId: "new" }]);

  // It is still on screen here, and comes back with its password when it is paired anew.
  await store.upsertHostConnection({ serverId: "three", connection: createHostConnection(direct("three:1")) });
  await store.renameHost("two", "2");
  expect(saved()).toMatchObject([{ ...two, label: "2" }, { serverId: "three" }, { serverId: "new" }]);
  expect(await device.credentials.get("three")).toBe("p-three");

  // A device that has lost the list says nothing about what was removed.
  device.storage.entries.delete(key);
  // With nothing stored to compare with, the store writes its own list. `new` is missing from it
  // because this window never took that host in.
  await store.renameHost("two", "II");
  expect(saved()).toMatchObject([{ label: "II" }, { serverId: "three" }]);
});

test("what one window has changed shows in the other, but for what that one has changed itself", async () => {
  const device = prepareDevice(["one", "two", "three"].map((id) => record(id)));
  const [store, other] = [await device.start(), await device.start()];
  await other.upsertHostConnection({ serverId: "new", connection, password: "hush" });
  await other.renameHost("one", "First");
  await other.renameHost("two", "Second");
  await other.removeHost("three");
  // Set up after the other window's renames have been written, so that the failure hits the rename
  // below. `II` then exists only in this window's list, and following the other must not replace
  // it with `Second`.
  vi.spyOn(device.storage, "setItem").mockRejectedValueOnce(failure);
  await expect(store.renameHost("two", "II")).rejects.toBe(failure);
  const [, , three] = store.getHosts();
  expect(three).toMatchObject({ serverId: "three" });

  await store.followOtherTabs();
  expect(shown(store)).toEqual([
    ["one", undefined],
    ["two", undefined],
    ["new", "hush"],
  ]);
  expect(store.getHosts().map(({ label }) => label)).toEqual(["First", "II", "new"]);
  const before = store.getHosts();
  await store.followOtherTabs();
  // The very same array is required, not just an equal one: `syncHosts` compares by identity to
  // tell that there is nothing to do.
  expect(store.getHosts()).toBe(before);
  // Not every device keeps secrets.
  await device.credentials.delete("new");
  await other.renameHost("new", "New");
  // Deleted again after the rename, so the password is absent whether or not that write has kept
  // it anew. The one on screen must then hold.
  await device.credentials.delete("new");
  await store.followOtherTabs();
  expect(store.getHosts()[2]).toMatchObject({ label: "New", password: "hush" });
  await store.removeHost("one");
  expect(JSON.parse(device.text())).toMatchObject([{ label: "II" }, { label: "New" }]);
});

test("a change of one host asks nothing of the others' connections", async () => {
  const ids = Array.from({ length: 20 }, (_, index) => `host${index}`);
  const device = prepareDevice(ids.map((serverId) => record(serverId)));
  const connectToDaemon = vi.fn<HostRuntimeDeps["connectToDaemon"]>().mockRejectedValue(new Error("Nobody answers"));
  const dial = async (expected: string[]) => {
    await vi.waitFor(() => expect(connectToDaemon).toHaveBeenCalled());
    // Taking the calls out lets the next `dial` wait for new ones instead of being satisfied by
    // those of the start.
    expect(connectToDaemon.mock.calls.splice(0).map(([{ host }]) => host.serverId)).toEqual(expected);
  };
  const store = await device.start({ connectToDaemon });
  await dial(ids);
  await store.setHostPassword("host7", "new");
  await dial(["host7"]);
});

test("passwords move out of the text only once they are kept elsewhere, and a failure costs none and no host", async () => {
  const device = prepareDevice(
    [
      record("old", { password: "p-old" }),
      record("older", { connections: [{ ...direct("older:1"), password: "p-older" }] }),
      record("both", { password: "outdated" }),
      record("locked"),
    ],
    { both: "p-both", locked: "p-locked" },
  );
  // Taken before the spy is set, so that the mock can pass the other ids on to it without calling
  // itself.
  const read = device.credentials.get;
  const get = vi
    .spyOn(device.credentials, "get")
    .mockImplementation((id) => (id === "locked" ? Promise.reject(failure) : read(id)));
  const set = vi.spyOn(device.credentials, "set").mockRejectedValue(failure);
  await device.start();
  await vi.waitFor(() => expect(logged).toHaveBeenCalledWith(expect.stringContaining("persist"), failure));
  // `outdated` is gone although nothing could be kept, because `both` already has a password in
  // the credentials and that one wins. The other two exist only in the text and must stay there.
  expect(device.text().match(/p-\w+|outdated/g)).toEqual(["p-old", "p-older"]);

  get.mockRestore();
  set.mockRestore();
  const store = await device.start();
  expect(shown(store)).toEqual(["old", "older", "both", "locked"].map((id) => [id, `p-${id}`]));
  await store.setHostPassword("old", "");
  await store.removeHost("older");
  expect(device.text()).not.toMatch(/password|p-/);
  expect(await Promise.all(["old", "older", "both"].map(read))).toEqual([null, null, "p-both"]);
});

test("a full disk keeps the old list; an appearance shows only once it is written, other changes at once", async () => {
  const device = prepareDevice([record("one"), record("two")]);
  const store = await device.start();
  const before = device.text();
  const colors = () => store.getHosts().map(({ appearance }) => appearance.color);
  // The first failure is for the rename, the second for the red color. Teal comes after both and
  // is written.
  const write = vi.spyOn(device.storage, "setItem").mockRejectedValueOnce(failure).mockRejectedValueOnce(failure);
  await expect(store.renameHost("one", "First")).rejects.toBe(failure);
  expect([store.getHosts()[0]!.label, device.text()]).toEqual(["First", before]);

  const refused = store.setHostColor("one", "red");
  const accepted = store.setHostColor("two", "teal");
  await expect(refused).rejects.toBe(failure);
  // Appearance changes run one after the other, so when red is refused teal is not yet written and
  // does not show either.
  expect(colors()).toEqual(["none", "none"]);
  await accepted;
  expect(colors()).toEqual(["none", "teal"]);

  // Another change comes while this one is being written.
  const later = store.setHostColor("one", "blue");
  // Still in time, since `setHostColor` awaits before it writes. Adding a host in here replaces
  // the list that the color was based on, so the color has to be applied once more to the newer
  // list; setting the older result would lose `new`.
  write.mockImplementationOnce(async (name, text) => {
    await store.upsertHostConnection({ serverId: "new", connection });
    device.storage.entries.set(name, text);
  });
  await later;
  expect(colors()).toEqual(["blue", "teal", "none"]);
  expect(JSON.parse(device.text())).toEqual(store.getHosts());
});

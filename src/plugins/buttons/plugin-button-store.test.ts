/*
 * Follows buttons through the store from adding to removal, with a mocked action whose end the
 * test decides. It checks that places keep their state apart, that records stay identical while
 * nothing changes, and that a run refuses a second press and passes on its failure.
 */
import { expect, test, vi } from "vitest";
import type { InstalledPlugin } from "../records/installed-plugin";
import type { PluginButton } from "../records/buttons";
import { PluginButtonStore } from "./plugin-button-store";

// Importing the store also creates the app's instance, which needs this module; the test hands in
// its own runner instead.
vi.mock("./run-button-action", () => ({ runButtonAction() {} }));

const installation = { id: "todos", serverId: "host" } as InstalledPlugin;
const onSelect = () => {};
const button: PluginButton = {
  title: "Notes",
  icon: "star",
  behavior: {
    kind: "menu",
    items: [
      { kind: "separator", id: "line" },
      {
        kind: "item",
        id: "more",
        title: "More",
        behavior: {
          kind: "menu",
          items: [{ kind: "item", id: "first", title: "First", behavior: { kind: "action", onSelect } }],
        },
      },
    ],
  },
};

test("a button stands where it belongs, and is open and busy in each place by itself", async () => {
  // Held open so that the state during a run can be looked at.
  const running = Promise.withResolvers<void>();
  const runAction = vi.fn<() => Promise<void>>(() => running.promise);
  const store = new PluginButtonStore(runAction);
  const at = (workspaceId: string, agentId: string | null, serverId = "host") =>
    store.getButtons({ serverId, workspaceId, agentId });
  store.addHeaderButton(installation, { ...button, workspaceId: "w" });
  const pill = store.addComposerPill(installation, button);
  const other = store.addComposerPill(installation, { ...button, title: "Mine", agentId: "a" });
  // The header button shows only in "w". The pill without an agent shows for "a" and "b", the one
  // titled "Mine" only for "a", and another host shows none.
  expect(
    [at("w", null), at("v", null), at("w", "a"), at("v", "b"), at("w", "a", "other")].map(({ length }) => length),
  ).toEqual([1, 0, 2, 1, 0]);
  other.remove();

  const here = at("w", "a")[0]!;
  expect(here).toMatchObject({ context: { workspaceId: "w", agentId: "a" }, open: false, pending: false });
  const there = at("v", "b")[0]!;
  store.setOpen(here.key, true);
  const run = store.run(here.key, ["more", "first"]);
  expect(runAction).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ key: here.key }), onSelect);
  expect(at("w", "a")).toMatchObject([{ open: true, pending: true }]);
  // Opening and running in one place must leave the other's record the very same object.
  expect(at("v", "b")[0]).toBe(there);
  await store.run(here.key, ["more", "first"]); // A second press while it runs does nothing.
  running.reject(new Error("No notes"));
  await expect(run).rejects.toThrow("No notes");
  expect(runAction).toHaveBeenCalledTimes(1);

  // An update keeps the key and the open state; only the description changes.
  pill.update({ ...button, title: "New" });
  expect(at("w", "a")).toMatchObject([{ key: here.key, open: true, pending: false, button: { title: "New" } }]);
  const own = { ...button, title: "Own" };
  pill.update(own);
  const drawn = at("w", "a")[0];
  // Changing the object after handing it over must not reach the drawn record, and handing the
  // same object over again must still count as an update.
  own.title = "Changed";
  pill.update(own);
  expect([drawn?.button.title, at("w", "a")[0]?.button.title]).toEqual(["Own", "Changed"]);
  pill.remove();
  expect(at("w", "a")).toEqual([]);
});

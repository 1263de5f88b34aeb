/*
 * Checks how typed addresses are normalized and which of them may be loaded, then how the store
 * keeps browsers across a restart. The second test plays the restart with two stores over one
 * in-memory storage.
 */
import { expect, test, vi } from "vitest";
import { createMemoryStore } from "../../../tests/fakes/memory-store";
import { createBrowserStore } from "./browser-store";
import { isLoadableUrl, normalizeBrowserUrl } from "./browser-url";

test.each([
  [" localhost:3000/app ", "http://localhost:3000/app", true],
  ["[::1]:5173/", "http://[::1]:5173/", true],
  ["localhost.localdomain", "https://localhost.localdomain", true],
  ["//host/path", "https://host/path", true],
  ["buildbox:8080", "buildbox:8080", false],
  ["file:///etc/passwd", "file:///etc/passwd", false],
  ["about:blank", "about:blank", true],
])("the address %j becomes %s", (typed, url, isLoadable) => {
  expect(normalizeBrowserUrl(typed)).toBe(url);
  expect(isLoadableUrl(url)).toBe(isLoadable);
});

test("browsers outlive a restart, also one that was opened while they were being read", async () => {
  const storage = createMemoryStore();
  const before = createBrowserStore(storage);
  await before.kept.ready;
  const first = before.getState().createBrowser({ initialUrl: "site.test" });
  before.getState().updateBrowser(first, { isLoading: true, lastError: "Lost", title: "Site" });
  await before.kept.flush();

  const after = createBrowserStore(storage);
  // Opened without waiting for `ready`, so reading the kept browsers must merge with this one and
  // not replace it.
  const second = after.getState().createBrowser();
  await after.kept.flush();
  const { browsersById, updateBrowser } = after.getState();
  expect(Object.keys(browsersById).toSorted()).toEqual([first, second].toSorted());
  expect(browsersById[first]).toMatchObject({
    url: "https://site.test",
    title: "Site",
    isLoading: false,
    lastError: null,
  });

  const heard = vi.fn<() => void>();
  after.subscribe(heard);
  // Neither patch may wake subscribers: the title is already "Site", and "constructor" is an
  // inherited object key, not a browser id.
  updateBrowser(first, { title: "Site" });
  updateBrowser("constructor", { title: "Nobody" });
  expect(heard).not.toHaveBeenCalled();
});

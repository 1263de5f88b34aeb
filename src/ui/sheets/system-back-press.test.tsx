import { afterEach, expect, test, vi } from "vitest";

afterEach(() => vi.unstubAllGlobals());

/** In a browser as it is played by now. What is opened there closes with a press, and gives back what takes it away. */
async function openPage() {
  vi.resetModules();
  const { systemBackPress } = await import("./system-back-press");
  const closed: string[] = [];
  const open = (name: string) => {
    const release = systemBackPress!.subscribe(() => {
      closed.push(name);
      release();
      return true;
    });
    return release;
  };
  return { open, closed };
}

test("the browser's back button closes what opened last, and then leads on", async () => {
  const navigation = new EventTarget();
  vi.stubGlobal("navigation", navigation);
  const { open, closed } = await openPage();
  /** Whether the page goes back. */
  const press = () => {
    const event = new Event("navigate", { cancelable: true });
    return navigation.dispatchEvent(Object.assign(event, { navigationType: "traverse", userInitiated: true }));
  };

  for (const name of ["sidebar", "menu"]) open(name);
  expect([press(), [...closed]]).toEqual([false, ["menu"]]);
  expect([press(), closed]).toEqual([false, ["menu", "sidebar"]]);
  expect(press()).toBe(true);

  // A browser that does not ask has left already.
  for (const name of ["list", "form"]) open(name);
  window.dispatchEvent(new Event("popstate"));
  expect(closed.slice(2)).toEqual(["form", "list"]);
});

test("Android's button closes what is open also where no page is left to go back to", async () => {
  const watchers: EventTarget[] = [];
  class CloseWatcher extends EventTarget {
    constructor() {
      super();
      watchers.push(this);
    }
    destroy() {
      watchers.splice(watchers.indexOf(this), 1);
    }
  }
  vi.stubGlobal("CloseWatcher", CloseWatcher);
  vi.stubGlobal("navigator", { userAgent: "Mozilla/5.0 (Linux; Android 16)" });
  const { open, closed } = await openPage();
  /** Each takes one press. Without any, the browser has it. */
  const press = () => watchers.pop()?.dispatchEvent(new Event("close"));

  for (const name of ["sidebar", "menu"]) open(name);
  while (press());
  expect(closed).toEqual(["menu", "sidebar"]);
  open("closed by its own button")();
  expect(press()).toBeUndefined();
});

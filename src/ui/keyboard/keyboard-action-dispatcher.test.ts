/*
 * Checks in which order handlers are asked, how registrations end, and that a dispatch works on a
 * fixed list. The helper's handlers note their name and answer false by default, so one dispatch
 * passes through all that qualify and `asked` shows the order.
 */
import { expect, test } from "vitest";
import { createKeyboardActionDispatcher, type KeyboardActionHandler } from "./keyboard-action-dispatcher";

function setUp() {
  const dispatcher = createKeyboardActionDispatcher();
  const asked: string[] = [];
  const register = (handlerId: string, handler: Partial<KeyboardActionHandler> & { name?: string } = {}) =>
    dispatcher.registerHandler({
      handlerId,
      actions: ["go"],
      enabled: true,
      priority: 0,
      handle() {
        asked.push(handler.name ?? handlerId);
        return false;
      },
      ...handler,
    });
  const go = () => dispatcher.dispatch({ id: "go", scope: "global" });
  return { register, asked, go };
}

test("asks the highest first, then the newest, until one has done it", () => {
  const { register, asked, go } = setUp();
  register("last", { handle: () => true });
  register("high", { priority: 10 });
  register("replaced");
  register("newer");
  // Registering the id again moves it behind "newer", so it is asked earlier. "last" is the oldest
  // with priority 0, comes at the end and answers true without noting its name.
  register("replaced", { name: "newest" });
  register("off", { enabled: false });
  register("asleep", { isActive: () => false });
  register("other", { actions: ["stop"] });
  expect(go()).toBe(true);
  expect(asked).toEqual(["high", "newest", "newer"]);
});

test("what ends late leaves its successor; nobody left means false", () => {
  const { register, asked, go } = setUp();
  const endFirst = register("a", { name: "first" });
  const endSecond = register("a", { name: "second" });
  // The id now belongs to the second registration, so ending the first must not remove it.
  endFirst();
  expect(go()).toBe(false);
  endSecond();
  expect(go()).toBe(false);
  expect(asked).toEqual(["second"]);
});

test("who takes part is settled before the first handler runs", () => {
  const { register, asked, go } = setUp();
  let isOpen = true;
  // Not active when the dispatch starts. It would be by the time "above" has run, yet it must not
  // be asked, or one key press would act on two layers.
  register("below", { isActive: () => !isOpen });
  register("above", {
    isActive: () => isOpen,
    handle() {
      isOpen = false;
      register("late");
      return false;
    },
  });
  expect(go()).toBe(false);
  // "above" notes nothing, so an empty list shows that neither "below" nor "late" was asked.
  expect(asked).toEqual([]);
});

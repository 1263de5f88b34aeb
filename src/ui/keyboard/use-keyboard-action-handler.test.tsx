/*
 * Mounts two handlers of equal priority for the same action and records the order in which the
 * dispatcher asks them. Each rerender changes or removes the first alone, while the second stays
 * registered throughout.
 */
import { render } from "@testing-library/react";
import { expect, test } from "vitest";
import type { KeyboardActionDispatcher } from "./keyboard-action-dispatcher";
import { KeyboardActionDispatcherProvider, useKeyboardActionDispatcher } from "./keyboard-action-dispatcher-provider";
import { useKeyboardActionHandler } from "./use-keyboard-action-handler";

test("a handler that is turned off and on, or changes its mind, keeps its place among equals", () => {
  let dispatcher!: KeyboardActionDispatcher;
  let asked: string[] = [];
  function Handler({ id, says = id, enabled = true, actions = ["go"] }: HandlerProps) {
    dispatcher = useKeyboardActionDispatcher();
    const handle = () => {
      asked.push(says);
      // Declining passes the action on, so that the list shows everyone asked and not only the
      // winner.
      return false;
    };
    // The array is new with every drawing; the hook compares the joined names, so this alone
    // registers nothing again.
    useKeyboardActionHandler({ handlerId: id, actions: [...actions], enabled, priority: 0, handle });
    return null;
  }
  interface HandlerProps {
    id: string;
    says?: string;
    enabled?: boolean;
    actions?: string[];
  }
  const tree = (first?: Partial<HandlerProps>) => (
    <KeyboardActionDispatcherProvider>
      {first && <Handler key="first" id="first" {...first} />}
      <Handler key="second" id="second" />
    </KeyboardActionDispatcherProvider>
  );
  const { rerender } = render(tree({}));
  const askWith = (first?: Partial<HandlerProps>) => {
    rerender(tree(first));
    asked = [];
    dispatcher.dispatch({ id: "go", scope: "global" });
    return asked;
  };
  expect(askWith({ enabled: false })).toEqual(["second"]);
  expect(askWith({ says: "changed" })).toEqual(["second", "changed"]);
  // Other actions register the first handler anew, which makes it the newest and puts it ahead.
  expect(askWith({ actions: ["stop", "go"] })).toEqual(["first", "second"]);
  expect(askWith()).toEqual(["second"]);
});

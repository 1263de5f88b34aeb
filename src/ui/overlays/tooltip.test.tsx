/*
 * Checks when a tooltip opens and what its trigger keeps, by sending pointer events to the trigger
 * and looking for the `tooltip` role. One test wraps a child by `asChild`, the other uses the
 * trigger's own pressable. Neither has a delay, so hovering opens without a timer.
 */
import { fireEvent, render, screen } from "@testing-library/react";
import { createRef } from "react";
import { Pressable, Text, type HostInstance } from "react-native";
import { expect, test, vi } from "vitest";
import "../register-themes";
import { Tooltip, TooltipContent, TooltipTrigger } from "./tooltip";

interface Options {
  enabledOnDesktop?: boolean;
  disabled?: boolean;
  content?: string;
}

test("opens on hover, unless it is turned off or has nothing to say, and leaves the child its own", async () => {
  const ref = createRef<HostInstance>();
  const onPress = vi.fn<() => void>();
  // The default replaces only undefined: an empty `content` stays empty and gives TooltipContent
  // nothing to show.
  const tree = ({ enabledOnDesktop, disabled, content = "Send" }: Options) => (
    <Tooltip delayDuration={0} enabledOnDesktop={enabledOnDesktop}>
      <TooltipTrigger asChild disabled={disabled}>
        <Pressable ref={ref} role="button" onPress={onPress} />
      </TooltipTrigger>
      <TooltipContent>{content && <Text>{content}</Text>}</TooltipContent>
    </Tooltip>
  );
  const { rerender } = render(tree({}));
  const trigger = screen.getByRole("button");
  // Leaves the trigger at the end of every round: the tooltip must close, and only the first move
  // after a leave counts as hovering.
  const opensWith = (options: Options) => {
    rerender(tree(options));
    fireEvent.pointerMove(trigger);
    const isOpen = screen.queryByRole("tooltip") !== null;
    fireEvent.pointerLeave(trigger);
    expect(screen.queryByRole("tooltip")).toBeNull();
    return isOpen;
  };
  // The bubble's code comes with the first one.
  fireEvent.pointerMove(trigger);
  // Has to be awaited before `opensWith` is used, which looks at once and would take a bubble
  // still loading for a closed one.
  await screen.findByRole("tooltip");
  fireEvent.pointerLeave(trigger);
  expect(opensWith({ enabledOnDesktop: false })).toBe(false);
  expect(opensWith({ disabled: true })).toBe(false);
  expect(opensWith({ content: "" })).toBe(false);
  // Opening again with the defaults shows that the refusals above came from their options, not
  // from a trigger that had stopped listening.
  expect(opensWith({})).toBe(true);

  fireEvent.click(trigger);
  expect(onPress).toHaveBeenCalledOnce();
  // The tooltip needs a reference to the same element, so the child's own must be merged with it,
  // not replaced.
  expect(ref.current).toBe(trigger);
});

test("a control that is disabled still says what it is, and screen readers hear that it is disabled", async () => {
  const onPress = vi.fn<() => void>();
  render(
    <Tooltip delayDuration={0}>
      <TooltipTrigger disabled role="button" onPress={onPress} />
      <TooltipContent>Nothing to send</TooltipContent>
    </Tooltip>,
  );
  const trigger = screen.getByRole("button");
  // Only the attribute is set; the pressable itself is not disabled, or it would miss the pointer
  // move below.
  expect(trigger.getAttribute("aria-disabled")).toBe("true");
  fireEvent.pointerMove(trigger);
  await screen.findByRole("tooltip");
  fireEvent.click(trigger);
  // The click does reach the element: it is the trigger that withholds `onPress`.
  expect(onPress).not.toHaveBeenCalled();
});

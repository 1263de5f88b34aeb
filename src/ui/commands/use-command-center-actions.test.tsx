/*
 * Renders a component that both contributes an action and reads the merged list, so that a
 * needless registration would show as a further render. The mock records the snapshot of each
 * render, and the assertions look at its last call.
 */
import { render } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { CommandCenterProvider } from "./command-center-provider";
import type { CommandCenterSnapshot } from "./command-center-registry";
import { useCommandCenterActions } from "./use-command-center-actions";
import { useCommandCenterContributions } from "./use-command-center-contributions";

interface Props {
  onDraw: (shown: CommandCenterSnapshot) => void;
  enabled?: boolean;
  title?: string;
  run?: () => void;
}

/** Reads what it contributes to, with a list that no compiler keeps from one render to the next. */
function Source({ onDraw, enabled = true, title = "Home", run = () => {} }: Props) {
  "use no memo";
  onDraw(useCommandCenterContributions());
  const presentation = { kind: "action", title } as const;
  const place = { group: "actions", groupRank: 0, rank: 0, keywords: ["start"], visibility: "always" } as const;
  useCommandCenterActions({ sourceId: "root", enabled, actions: [{ ...place, id: "home", presentation, run }] });
  return null;
}

test("a list that is built anew in each render is registered once, and always runs the newest", () => {
  const onDraw = vi.fn<Props["onDraw"]>();
  const { rerender } = render(<Source onDraw={onDraw} />, { wrapper: CommandCenterProvider });
  const draw = (props: Partial<Props>) => {
    rerender(<Source onDraw={onDraw} {...props} />);
    return onDraw.mock.lastCall![0].contributions;
  };
  // The first render sees an empty list. The effect then registers the action, and the changed
  // store causes the second.
  expect(onDraw).toHaveBeenCalledTimes(2);
  const first = draw({});

  const run = vi.fn<() => void>();
  // The very same array, not just an equal one: a new `run` alone must not publish anything.
  expect(draw({ run })).toBe(first);
  // This entry was registered with an earlier `run`, but looks its action up by id when called.
  first[0]!.run();
  expect(run).toHaveBeenCalledOnce();

  expect(draw({ title: "Start" })).toMatchObject([{ id: "root:home", presentation: { title: "Start" } }]);
  expect(draw({ enabled: false })).toEqual([]);
  expect(draw({})).toHaveLength(1);
});

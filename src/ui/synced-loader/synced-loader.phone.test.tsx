/*
 * Runs several loaders on a fake clock and checks that they share one step and one frame loop,
 * even when some are mounted later, and that hiding them ends the loop.
 */
import { act, render, screen } from "@testing-library/react";
import { View } from "react-native";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import "../register-themes";
import { RetainedPanelActivity } from "../retained-panel";
import { SyncedLoader } from "./synced-loader";

beforeEach(() => void vi.useFakeTimers({ now: 0 }));
afterEach(() => void vi.useRealTimers());

const wait = (ms: number) => act(async () => vi.advanceTimersByTimeAsync(ms));
/** The opacities of each loader's dots. */
const look = (testID: string) =>
  [...screen.getByTestId(testID).querySelectorAll<HTMLElement>("[style*=opacity]")].map((dot) =>
    Number(dot.style.opacity),
  );

function Loaders({ ids, active = true }: { ids: string[]; active?: boolean }) {
  return (
    <RetainedPanelActivity active={active}>
      {ids.map((id) => (
        <View key={id} testID={id}>
          <SyncedLoader color="red" />
        </View>
      ))}
    </RetainedPanelActivity>
  );
}

test("all loaders show the same step, by one callback a frame, and none while they are hidden", async () => {
  const { rerender } = render(<Loaders ids={["early"]} />);
  await wait(400);
  rerender(<Loaders ids={["early", "late", "later"]} />);
  await wait(100);
  // At 500 ms the step is floor(500 * 6 / 950) = 3. A late loader that counted from its own
  // mounting would be at 100 ms and show step 0.
  expect(look("early")).toEqual([0.34, 0.56, 0, 0.78, 0, 1]);
  expect(look("late")).toEqual(look("early"));

  const frames = vi.spyOn(globalThis, "requestAnimationFrame");
  await wait(64); // Within one step.
  // The fake clock has a frame every 16 ms, so 64 ms hold four. A loop for each loader would ask
  // for twelve.
  expect(frames).toHaveBeenCalledTimes(4);
  rerender(<Loaders ids={["early", "late", "later"]} active={false} />);
  // Leaves time for the frame already asked for, which finds no loader registered and asks for no
  // other.
  await wait(32);
  frames.mockClear();
  await wait(1000);
  expect(frames).not.toHaveBeenCalled();
  // At 1596 ms the clock gives step 4, so still seeing step 3 shows that the dots have stopped.
  expect(look("early")).toEqual([0.34, 0.56, 0, 0.78, 0, 1]);
});

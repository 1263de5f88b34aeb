/*
 * Drives the visibility tracker without any real sheet. The fake controller and `onClose` write
 * into one shared list, so each test can check both what was commanded or reported and in which
 * order. The tests play the sheet's part themselves, by calling the index and dismiss handlers
 * that a real one would trigger.
 */
import { expect, test, vi } from "vitest";
import { createBottomSheetVisibilityTracker } from "./bottom-sheet-visibility";

function setup() {
  const calls: string[] = [];
  let pressBack: (() => boolean) | undefined;
  const tracker = createBottomSheetVisibilityTracker({
    onClose: () => calls.push("close"),
    backPress: {
      // Holds one handler at a time. Releasing it clears the variable, so `pressBack` answers
      // false whenever the tracker is not subscribed.
      subscribe(handler) {
        pressBack = handler;
        return () => {
          pressBack = undefined;
        };
      },
    },
  });
  const controller = { present: () => calls.push("present"), dismiss: () => calls.push("dismiss") };
  return {
    tracker,
    /** What the sheet and its owner heard since the last look. */
    heard: () => calls.splice(0),
    // Attaching and wishing lead to "presenting"; only the index 0 makes it "presented", the phase
    // in which the back button is taken.
    open: () => {
      tracker.attachController(controller);
      tracker.syncDesired({ visible: true });
      tracker.handleSheetIndexChange(0);
    },
    /** False: the press went on to the screen. */
    pressBack: () => pressBack?.() ?? false,
    controller,
  };
}

test("a sheet wished for before it exists is presented once it does, and once only", () => {
  const { tracker, heard, controller } = setup();
  tracker.syncDesired({ visible: true });
  expect(heard()).toEqual([]);
  tracker.attachController(controller);
  tracker.syncDesired({ visible: true });
  tracker.attachController(controller);
  expect(heard()).toEqual(["present"]);
});

test("dragging the sheet down tells the owner once, and the next showing starts afresh", () => {
  const { tracker, heard, open } = setup();
  // The second round needs the owner's answer at the end of the first: wishing the sheet away
  // turns "dismissing" into "closed", and `present` does nothing from any other phase.
  for (const _ of [1, 2]) {
    open();
    expect(heard()).toEqual(["present"]);
    tracker.handleSheetIndexChange(-1);
    tracker.handleSheetDismiss();
    tracker.handleSheetDismiss();
    expect(heard()).toEqual(["close"]);
    tracker.syncDesired({ visible: false });
  }
});

test("the owner's own closing is not reported back", () => {
  const { tracker, heard, open } = setup();
  open();
  tracker.syncDesired({ visible: false });
  tracker.handleSheetIndexChange(-1);
  tracker.handleSheetDismiss();
  expect(heard()).toEqual(["present", "dismiss"]);
});

test("the back button belongs to the sheet while it is fully up, and to the screen before and after", () => {
  const { tracker, heard, open, pressBack, controller } = setup();
  tracker.attachController(controller);
  tracker.syncDesired({ visible: true });
  expect(pressBack()).toBe(false);
  open();
  expect(pressBack()).toBe(true);
  // The first press moved the phase to "dismissing", which gave up the subscription, so this one
  // passes through.
  expect(pressBack()).toBe(false);
  expect(heard()).toEqual(["present", "dismiss"]);
});

test("a sheet wished for again while it goes away ends in a report, not in a stuck sheet", () => {
  const { tracker, heard, open } = setup();
  open();
  tracker.syncDesired({ visible: false });
  // No second "present" here, since the phase is still "dismissing". The dismissal then finds the
  // sheet wanted and reports "close".
  tracker.syncDesired({ visible: true });
  expect(heard()).toEqual(["present", "dismiss"]);
  tracker.handleSheetDismiss();
  expect(heard()).toEqual(["close"]);
  tracker.syncDesired({ visible: false });
  tracker.syncDesired({ visible: true });
  expect(heard()).toEqual(["present"]);
});

test("a disabled sheet remembers the wish and follows it when enabled", () => {
  const present = vi.fn<() => void>();
  const tracker = createBottomSheetVisibilityTracker({ onClose: vi.fn<() => void>() });
  tracker.syncDesired({ visible: true, isEnabled: false });
  tracker.attachController({ present, dismiss: vi.fn<() => void>() });
  expect(present).not.toHaveBeenCalled();
  tracker.syncDesired({ visible: true, isEnabled: true });
  expect(present).toHaveBeenCalledOnce();
});

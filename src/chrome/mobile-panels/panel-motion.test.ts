/*
 * Tests the rules by which the strip of panels moves, first one transition at a time and then as a
 * whole. The tables give a state and an event, with either the expected outcome or the demand that
 * nothing changes. The play at the end runs the real strip functions on simple cells, with a queue
 * in place of the calls between threads, and checks that any random order of events ends in a
 * consistent state.
 */
import { expect, test } from "vitest";
import type { MobilePanelSelection, MobilePanelTarget } from "@/panels/panel-state/panel-state";
import { createDice } from "../../../tests/fakes/dice.ts";
import {
  canBeginMobilePanelGesture,
  createMobilePanelMotionState,
  getMobilePanelAnchor,
  transitionMobilePanel,
  type MobilePanelCommit,
  type MobilePanelMotionState,
  type MobilePanelTransitionEvent,
} from "./panel-motion";
import {
  beginPanelGesture,
  finishPanelGesture,
  sendToPanels,
  settlePanels,
  updatePanelGesture,
  type Cell,
  type PanelStrip,
} from "./panel-strip";

const atRest = createMobilePanelMotionState({ target: "agent", revision: 3 });
const dragged = { ...atRest, gesture: { startedRevision: 3 } };
/**
 * A swipe has sent the strip towards the list, but the selection is still the agent at revision 3:
 * the app has yet to confirm or refuse.
 */
const awaiting: MobilePanelMotionState = { ...atRest, motionTarget: "agent-list" };
const command = (target: MobilePanelTarget, revision: number) =>
  ({ type: "command", selection: { target, revision } }) as const;
const finish = { type: "gesture.finish", startedRevision: 3, success: true, target: "agent-list" } as const;

// A row without an animation target expects no new slide. In the third row the strip is already on
// its way to the list, so the command changes the state and nothing else.
test.each<[MobilePanelMotionState, MobilePanelTransitionEvent, MobilePanelTarget?, MobilePanelCommit?]>([
  [atRest, command("agent-list", 4), "agent-list"],
  [dragged, command("file-explorer", 4), "file-explorer"],
  [awaiting, command("agent-list", 4)],
  [dragged, finish, "agent-list", { startedRevision: 3, target: "agent-list" }],
  [dragged, { ...finish, success: false }, "agent"],
  [dragged, { ...finish, target: "agent" }, "agent"],
  [awaiting, { type: "commit.refused", startedRevision: 3 }, "agent"],
])("%j moves on at %j", (state, event, animationTarget, commit) => {
  const result = transitionMobilePanel(state, event);
  expect(result.state).not.toBe(state);
  expect([result.animationTarget, result.commit]).toEqual([animationTarget, commit]);
});

// These events are out of date or do not fit the state, such as a finish for revision 2 when the
// drag began at 3. The same object must come back, with no animation and no commit.
test.each<[MobilePanelMotionState, MobilePanelTransitionEvent]>([
  [atRest, command("agent-list", 3)],
  [atRest, finish],
  [atRest, { type: "position.changed", position: 0 }],
  [dragged, { ...finish, startedRevision: 2 }],
  [dragged, { type: "gesture.begin", origin: "agent" }],
  [awaiting, { type: "gesture.begin", origin: "agent" }],
  [awaiting, { type: "position.changed", position: -1 }],
  [awaiting, { type: "commit.refused", startedRevision: 2 }],
])("%j stays the same object at %j", (state, event) => {
  const result = transitionMobilePanel(state, event);
  expect(result).toEqual({ state });
  expect(result.state).toBe(state);
});

function createCell<Value>(value: Value): Cell<Value> {
  return { get: () => value, set: (next) => (value = next) };
}

/** Plays the strip, a finger on it and the app's choices together, with random delays between the threads. */
function play(seed: number) {
  const { roll, pick } = createDice(seed);
  let choice: MobilePanelSelection = { target: "agent", revision: 0 };
  let active: MobilePanelTarget = "agent";
  let slidingTo: number | null = null;
  // Holds the revision at which the drag began, or -1 while there is none.
  let finger = -1;
  // Messages that are still on their way between the threads, delivered in the order in which they
  // were sent.
  const late: (() => void)[] = [];
  const strip: PanelStrip = {
    motion: createCell(createMobilePanelMotionState(choice)),
    position: createCell(0),
    reportedRevision: createCell(0),
    openGesturesBlocked: createCell(false),
    slideTo: (place) => (slidingTo = place),
    stop: () => (slidingTo = null),
  };
  // The choice changes at once but the strip hears of it later, so a drag can begin or end in
  // between. Choosing the same panel again makes no new revision.
  const choose = (target: MobilePanelTarget) => {
    if (target === choice.target) return;
    const selection = { target, revision: choice.revision + 1 };
    choice = selection;
    late.push(() => sendToPanels(strip, { type: "command", selection }));
  };
  const lift = (success: boolean) => {
    const end = { startedRevision: finger, success, target: pick(["agent", "agent-list", "file-explorer"] as const) };
    finger = -1;
    const commit = finishPanelGesture(strip, end);
    if (!commit) return;
    late.push(() => {
      // A newer choice wins over the swipe, so its commit is dropped, just as the provider does
      // it.
      if (choice.revision !== commit.startedRevision) return;
      // A roll of 0 plays an action that led nowhere. The strip then needs the refusal, as no
      // command will come to send it back.
      if (roll(3) > 0) choose(commit.target);
      else late.push(() => sendToPanels(strip, { type: "commit.refused", startedRevision: commit.startedRevision }));
    });
  };
  // Moves by a share of what is left: from 0 towards 1, two frames of 0.5 give 0.5 and then 0.75.
  // Only a share of 1 arrives and ends the slide.
  const frame = (share: number) => {
    if (slidingTo === null) return;
    strip.position.set(strip.position.get() + (slidingTo - strip.position.get()) * share);
    if (share === 1) slidingTo = null;
  };
  // Delivering a late message has two of the eight places, so the queue is emptied more often than
  // any single step fills it.
  const steps = [
    () => choose(pick(["agent", "agent-list", "file-explorer"] as const)),
    () => late.shift()?.(),
    () => late.shift()?.(),
    () => frame(0.5),
    () => frame(1),
    () => (finger = finger === -1 ? beginPanelGesture(strip, choice.target) : finger),
    () => updatePanelGesture(strip, finger, roll(5) / 2 - 1),
    () => lift(roll(2) === 0),
  ];
  const settle = () => {
    const reached = settlePanels(strip);
    // An arrival counts only if it belongs to the latest choice; an older one is passed over.
    if (reached?.revision === choice.revision) active = reached.target;
  };
  for (let count = 0; count < 60; count += 1) {
    pick(steps)();
    settle();
  }
  // Ends whatever is open, in this order: the finger is lifted, then the messages are delivered,
  // including those that others add, and only then does the last slide finish. Sliding first could
  // miss a target set by a late message.
  lift(false);
  while (late.length > 0) late.shift()!();
  frame(1);
  settle();
  const { target } = choice;
  const position = strip.position.get();
  const isReached = active === target && position === getMobilePanelAnchor(target);
  // Being in the right place is not enough: a gesture or a wait left behind in the state would
  // block the next drag.
  return isReached && canBeginMobilePanelGesture(strip.motion.get(), target, position);
}

test("whatever happens at once, the chosen panel is reached, is told so, and can be dragged", () => {
  const seeds = Array.from({ length: 2000 }, (_, seed) => seed);
  // Comparing the list of failed seeds with an empty one makes a failure name the seeds, and each
  // can be played again alone.
  expect(seeds.filter((seed) => !play(seed))).toEqual([]);
});

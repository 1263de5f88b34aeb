import { canElementScrollInDirection } from "@/ui/can-element-scroll.web";
import { canBeginMobilePanelGesture, type MobilePanelCommit } from "./panel-motion";
import { beginPanelGesture, finishPanelGesture, updatePanelGesture, type PanelStrip } from "./panel-strip";
import {
  getDraggedPosition,
  isInPageSwipeZone,
  resolveMobilePanelGestureIntent,
  resolveSwipeTarget,
  type PanelSwipe,
} from "./panel-swipe";

interface Options {
  swipe: PanelSwipe;
  strip: PanelStrip;
  width: number;
  commit: (commit: MobilePanelCommit) => void;
}

interface Moment {
  x: number;
  time: number;
}

/** How long before its release a finger's speed is measured, in ms: one that has come to rest flicks nothing. */
const SPEED_SPAN = 100;

function getVelocity(moments: readonly Moment[], now: number): number {
  const last = moments.at(-1);
  const first = moments.find(({ time }) => now - time <= SPEED_SPAN);
  if (!first || !last || first === last) return 0;
  return ((last.x - first.x) / Math.max(1, now - first.time)) * 1000;
}

/** Whether something under the finger has further to go that way, as a long line of code that was scrolled. */
function isHeldByScroller(target: EventTarget | null, area: Element, direction: 1 | -1): boolean {
  for (let element = target instanceof Element ? target : null; element && element !== area;) {
    if (canElementScrollInDirection(element, "x", -direction)) return true;
    element = element.parentElement;
  }
  return false;
}

/**
 * Drags a panel by the touches within an element. The browser begins to scroll with the first move that is not
 * prevented, and then a touch is lost to us: so whatever may still become a swipe is held back from it, and the rest
 * scrolls as ever. Gives back what ends it.
 */
export function followPanelSwipes(area: HTMLElement, { swipe, strip, width, commit }: Options): () => void {
  let touch: { x: number; y: number; revision: number; moments: Moment[] } | null = null;

  function release(success: boolean, now = 0): void {
    if (!touch) return;
    const { x, revision, moments } = touch;
    touch = null;
    if (revision === -1) return;
    const translationX = (moments.at(-1)?.x ?? x) - x;
    const target = resolveSwipeTarget(swipe, { translationX, velocityX: getVelocity(moments, now) }, width);
    const result = finishPanelGesture(strip, { startedRevision: revision, target, success });
    if (result) commit(result);
  }

  const listeners = {
    touchstart({ touches, target }: TouchEvent) {
      release(false);
      const [first] = touches;
      if (!first || touches.length > 1 || !isInPageSwipeZone(swipe, first.clientX, width)) return;
      if (isHeldByScroller(target, area, swipe.direction)) return;
      touch = { x: first.clientX, y: first.clientY, revision: -1, moments: [] };
    },
    touchmove(event: TouchEvent) {
      const [first] = event.touches;
      if (!touch || !first) return;
      const deltaX = first.clientX - touch.x;
      const deltaY = first.clientY - touch.y;
      if (touch.revision === -1) {
        const { direction, from } = swipe;
        const openGesturesBlocked = from === "agent" && strip.openGesturesBlocked.get();
        const intent = resolveMobilePanelGestureIntent({ deltaX, deltaY, direction, openGesturesBlocked });
        const isFree = canBeginMobilePanelGesture(strip.motion.get(), from, strip.position.get());
        if (intent === "fail" || !isFree) {
          touch = null;
          return;
        }
        if (intent === "activate") touch.revision = beginPanelGesture(strip, from);
      }
      if (event.cancelable && (touch.revision !== -1 || Math.abs(deltaX) > Math.abs(deltaY))) event.preventDefault();
      touch.moments.push({ x: first.clientX, time: event.timeStamp });
      updatePanelGesture(strip, touch.revision, getDraggedPosition(swipe, deltaX, width));
    },
    touchend: ({ timeStamp }: TouchEvent) => release(true, timeStamp),
    touchcancel: () => release(false),
  };

  const names = Object.keys(listeners) as (keyof typeof listeners)[];
  for (const name of names) area.addEventListener(name, listeners[name], { passive: name !== "touchmove" });
  return () => {
    for (const name of names) area.removeEventListener(name, listeners[name]);
    // A drag whose area goes away would hold the strip for ever.
    release(false);
  };
}

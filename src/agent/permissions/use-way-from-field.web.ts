import { useEffect, type RefObject } from "react";
import type { HostInstance } from "react-native";
import { useRetainedPanelActive } from "@/ui/retained-panel";

const CONTROLS = "[tabindex='0'], button, input, textarea";

const findStops = (box: Element) =>
  [...box.querySelectorAll<HTMLElement>(CONTROLS)].filter(
    (each) => each.tabIndex === 0 && !each.matches(":disabled") && each.checkVisibility(),
  );

/**
 * What the agent waits for stands above the message field, and Shift with Tab has another meaning there. So Tab leads from
 * the empty field to it, and from its end on to what follows the field, as if it stood between the two. The arrow up leads
 * there too.
 */
export function useWayFromField(requests: RefObject<HostInstance | null>): void {
  const isSeen = useRetainedPanelActive();
  useEffect(() => {
    if (!isSeen) return;
    /**
     * The field that the person came from by key. Null when they came another way: then Tab goes through the page as
     * usual.
     */
    let field: HTMLElement | null = null;

    const go = (event: KeyboardEvent, to: HTMLElement | undefined) => {
      if (!to) return;
      event.preventDefault();
      to.focus();
    };
    const press = (event: KeyboardEvent) => {
      const { key, target, defaultPrevented, shiftKey, altKey, ctrlKey, metaKey } = event;
      const box = requests.current as unknown as HTMLElement | null;
      const isHeld = altKey || ctrlKey || metaKey;
      if (!box || !(target instanceof HTMLElement) || defaultPrevented || isHeld) return;
      const isIn = box.contains(target);
      if (!isIn) {
        field = null;
        // Another pane has a field of its own.
        const composer = box.closest("[data-testid=composer-viewport]");
        if (!(target instanceof HTMLTextAreaElement) || !composer?.contains(target) || shiftKey) return;
        // While something is typed, both keys may choose what completes it.
        if (target.value !== "" || (key !== "Tab" && key !== "ArrowUp")) return;
        go(event, findStops(box)[0]);
        field = target;
        return;
      }
      if (key !== "Tab" || !field?.isConnected) return;
      const stops = findStops(box);
      if (shiftKey && target === stops[0]) go(event, field);
      if (!shiftKey && target === stops.at(-1)) {
        const all = findStops(document.body);
        go(event, all[all.indexOf(field) + 1]);
      }
    };
    // On their way back from a field, keys don't come this far.
    window.addEventListener("keydown", press, true);
    return () => window.removeEventListener("keydown", press, true);
  }, [requests, isSeen]);
}

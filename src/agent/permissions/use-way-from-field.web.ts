import { useEffect, type RefObject } from "react";
import type { HostInstance } from "react-native";
import { useRetainedPanelActive } from "@/ui/retained-panel";

const CONTROLS = "[tabindex='0'], button, input, textarea";

/**
 * From an empty message field, the arrow up leads to what the agent waits for. Shift and Tab have another meaning there,
 * and Tab would lead once round the whole page.
 */
export function useWayFromField(requests: RefObject<HostInstance | null>): void {
  const isSeen = useRetainedPanelActive();
  useEffect(() => {
    if (!isSeen) return;
    const goUp = (event: KeyboardEvent) => {
      const { key, target, defaultPrevented } = event;
      const isInField = target instanceof HTMLTextAreaElement && target.value === "";
      if (key !== "ArrowUp" || defaultPrevented || !isInField) return;
      const box = requests.current as unknown as HTMLElement | null;
      // Another pane has a field of its own.
      if (!box?.closest("[data-testid=composer-viewport]")?.contains(target) || box.contains(target)) return;
      const control = [...box.querySelectorAll<HTMLElement>(CONTROLS)].find((each) => each.tabIndex === 0);
      if (!control) return;
      event.preventDefault();
      control.focus();
    };
    // On their way back from a field, keys don't come this far.
    window.addEventListener("keydown", goUp, true);
    return () => window.removeEventListener("keydown", goUp, true);
  }, [requests, isSeen]);
}

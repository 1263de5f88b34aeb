import { useEffect, useEffectEvent, useRef, type RefObject } from "react";
import type { HostInstance } from "react-native";
import { domElement } from "@/ui/dom-element";

interface Options {
  /** The person works in this pane. */
  isFocused: boolean;
  /** Names what stands in the row and in its panels: when that changes, whatever had the focus may be gone. */
  controls: readonly string[];
  activeTabId: string | null;
  /** While a tab is dragged, the arrow keys move it, and not the focus. */
  isDragging: boolean;
}

const steps = new Map<string, (index: number, count: number) => number>([
  ["ArrowRight", (index, count) => (index + 1) % count],
  ["ArrowLeft", (index, count) => (index - 1 + count) % count],
  ["Home", () => 0],
  ["End", (_index, count) => count - 1],
]);

const listTabs = (row: HTMLElement) => [...row.querySelectorAll<HTMLElement>("[role=tab]")];

/** Lets the arrow keys lead from tab to tab, and the focus find its way when whatever had it goes away. */
export function useTabRowFocus(
  row: RefObject<HostInstance | null>,
  { isFocused, controls, activeTabId, isDragging }: Options,
): void {
  useEffect(() => {
    const element = isDragging ? null : domElement(row.current);
    if (!element) return;
    function move(event: KeyboardEvent): void {
      const tabs = element ? listTabs(element) : [];
      const index = tabs.findIndex((tab) => tab === document.activeElement);
      const next = index < 0 ? undefined : steps.get(event.key)?.(index, tabs.length);
      if (next === undefined) return;
      event.preventDefault();
      tabs[next]?.focus();
    }
    element.addEventListener("keydown", move);
    return () => element.removeEventListener("keydown", move);
  }, [row, isDragging]);

  const last = useRef({ controls, activeTabId });
  // An agent has opened a tab in the background: who reads a conversation by keyboard goes on reading.
  const hasOnlyGrown = useEffectEvent(
    () =>
      activeTabId === last.current.activeTabId &&
      controls.length > last.current.controls.length &&
      last.current.controls.every((name) => controls.includes(name)),
  );
  const names = controls.join();
  useEffect(() => {
    // In a page that has just been opened nothing has gone away, and a ring around a tab would puzzle.
    if (!isFocused || !names || !navigator.userActivation.hasBeenActive || hasOnlyGrown()) return;
    // What a closing dialog or a panel does with the focus comes first.
    const frame = requestAnimationFrame(() => {
      const element = domElement(row.current);
      if (!element || document.activeElement !== document.body) return;
      element.querySelector<HTMLElement>("[role=tab][aria-selected=true]")?.focus({ preventScroll: true });
    });
    return () => cancelAnimationFrame(frame);
  }, [row, isFocused, names]);
  useEffect(() => void (last.current = { controls, activeTabId }));
}

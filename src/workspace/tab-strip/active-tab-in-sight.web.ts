import { useEffect, type RefObject } from "react";
import type { HostInstance } from "react-native";
import { domElement } from "@/ui/dom-element";

/** Scrolls the row so that the active tab is in sight, however many there are. */
export function useActiveTabInSight(row: RefObject<HostInstance | null>, activeTabId: string | null): void {
  useEffect(() => {
    if (!activeTabId) return;
    const element = domElement(row.current);
    const tab = element?.querySelector("[role=tab][aria-selected=true]");
    if (!element || !tab) return;
    // It is called once at the beginning too, and again whenever the row gets narrower or the tab wider.
    const sizes = new ResizeObserver(() => tab.scrollIntoView({ block: "nearest", inline: "nearest" }));
    sizes.observe(element);
    sizes.observe(tab);
    return () => sizes.disconnect();
  }, [row, activeTabId]);
}

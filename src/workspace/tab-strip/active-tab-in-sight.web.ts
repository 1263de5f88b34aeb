import { useEffect, type RefObject } from "react";
import type { HostInstance } from "react-native";
import { domElement } from "@/ui/dom-element";

/** Whoever is shown can also be seen in the row, however many tabs it has. */
export function useActiveTabInSight(row: RefObject<HostInstance | null>, activeTabId: string | null): void {
  useEffect(() => {
    if (!activeTabId) return;
    const tab = domElement(row.current)?.querySelector("[role=tab][aria-selected=true]");
    tab?.scrollIntoView({ block: "nearest", inline: "nearest" });
  }, [row, activeTabId]);
}

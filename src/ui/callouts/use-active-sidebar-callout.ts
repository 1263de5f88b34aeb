/*
 * Subscribes to the store through the selector: changes that leave the same callout object chosen
 * cause no render.
 */
import { useStore } from "zustand";
import {
  getSidebarCalloutStore,
  selectActiveSidebarCallout,
  type SidebarCalloutDescriptor,
} from "./sidebar-callout-store";

export function useActiveSidebarCallout(): SidebarCalloutDescriptor | null {
  return useStore(getSidebarCalloutStore(), selectActiveSidebarCallout);
}

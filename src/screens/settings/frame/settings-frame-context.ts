import { createContext, use } from "react";
import type { SettingsView } from "@/navigation/settings-routes";

/** What the pages know of the frame around them, and tell it. */
export interface SettingsFrameCalls {
  /** False while another part of the app is. The router keeps every visit to the settings, so they draw nothing then. */
  isInFront: boolean;
  /** The page that is in front now. */
  show: (view: SettingsView) => void;
  /** Opens the sheet that adds a host; for one request only once. */
  addHostFor: (request: string) => void;
  /** Leaves the pages of a host that has been removed. */
  leaveHost: (serverId: string) => void;
}

export const SettingsFrameContext = createContext<SettingsFrameCalls | null>(null);

export function useSettingsFrame(): SettingsFrameCalls {
  const frame = use(SettingsFrameContext);
  if (!frame) throw new Error("A page of the settings needs their frame around it.");
  return frame;
}

/** What the sidebar shows, and what it does. */
export interface SettingsChoices {
  view: SettingsView;
  /** The host whose pages are offered. It need not be saved any more. */
  activeServerId: string | null;
  open: (view: Extract<SettingsView, { kind: "section" | "host" }>) => void;
  selectHost: (serverId: string) => void;
  addHost: () => void;
}

export const SettingsChoicesContext = createContext<SettingsChoices | null>(null);

export function useSettingsChoices(): SettingsChoices {
  const choices = use(SettingsChoicesContext);
  if (!choices) throw new Error("The sidebar of the settings needs their frame around it.");
  return choices;
}

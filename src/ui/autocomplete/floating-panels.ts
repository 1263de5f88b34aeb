import type { ReactNode } from "react";
import type { HostInstance } from "react-native";
import { createStore } from "zustand/vanilla";

export const DEFAULT_FLOATING_PANEL_PORTAL_HOST = "content-floating-panels";

interface FloatingPanels {
  /** The views that panels are drawn in, by their names. */
  hosts: ReadonlyMap<string, HostInstance>;
  /** What is drawn there, by ids of its own. */
  panels: ReadonlyMap<string, { hostName: string; content: ReactNode }>;
}

export const floatingPanels = createStore<FloatingPanels>()(() => ({ hosts: new Map(), panels: new Map() }));

function without<Value>(entries: ReadonlyMap<string, Value>, key: string): ReadonlyMap<string, Value> {
  const rest = new Map(entries);
  rest.delete(key);
  return rest;
}

/** Gives back what takes the host away, unless a later one has taken over its name. */
export function registerFloatingPanelHost(name: string, view: HostInstance): () => void {
  floatingPanels.setState(({ hosts }) => ({ hosts: new Map(hosts).set(name, view) }));
  return () => {
    const { hosts } = floatingPanels.getState();
    if (hosts.get(name) === view) floatingPanels.setState({ hosts: without(hosts, name) });
  };
}

export function showFloatingPanel(id: string, hostName: string, content: ReactNode): void {
  floatingPanels.setState(({ panels }) => ({ panels: new Map(panels).set(id, { hostName, content }) }));
}

export function removeFloatingPanel(id: string): void {
  floatingPanels.setState(({ panels }) => ({ panels: without(panels, id) }));
}

export interface WindowRectangle {
  x: number;
  y: number;
  width: number;
  height: number;
}

export function measureInWindow(view: HostInstance): Promise<WindowRectangle> {
  return new Promise((resolve) => {
    view.measureInWindow((x, y, width, height) => resolve({ x, y, width, height }));
  });
}

/** Null where no host of that name is on the screen. */
export async function measureFloatingPanelPortalHost(name: string): Promise<WindowRectangle | null> {
  const view = floatingPanels.getState().hosts.get(name);
  return view ? measureInWindow(view) : null;
}

import { createContext, Fragment, use, useId, useLayoutEffect, useState, type ReactNode } from "react";
import { View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useStore } from "zustand";
import {
  DEFAULT_FLOATING_PANEL_PORTAL_HOST,
  floatingPanels,
  registerFloatingPanelHost,
  removeFloatingPanel,
  showFloatingPanel,
} from "./floating-panels";

const HostNameContext = createContext(DEFAULT_FLOATING_PANEL_PORTAL_HOST);

/** Has the floating panels of its children drawn in the host of that name. */
export function FloatingPanelPortalHostNameProvider(props: { hostName: string; children: ReactNode }) {
  return <HostNameContext value={props.hostName}>{props.children}</HostNameContext>;
}

export const useFloatingPanelPortalHostName = () => use(HostNameContext);

/** Fills the screen that it stands in and holds what floats over that. Elsewhere touches pass through. */
export function FloatingPanelPortalHost({ name = DEFAULT_FLOATING_PANEL_PORTAL_HOST }: { name?: string }) {
  const [view, setView] = useState<HostInstance | null>(null);
  useLayoutEffect(() => (view ? registerFloatingPanelHost(name, view) : undefined), [name, view]);
  const isCurrent = useStore(floatingPanels, ({ hosts }) => view !== null && hosts.get(name) === view);
  const panels = useStore(floatingPanels, (state) => state.panels);
  const own = isCurrent ? [...panels].filter(([, { hostName }]) => hostName === name) : [];
  return (
    <View ref={setView} collapsable={false} pointerEvents="box-none" style={StyleSheet.absoluteFillObject}>
      {own.map(([id, { content }]) => (
        <Fragment key={id}>{content}</Fragment>
      ))}
    </View>
  );
}

/** Draws its children in a host. They know the contexts of the app, and none of the place where they are written. */
export function FloatingPanel({ hostName, children }: { hostName: string; children: ReactNode }) {
  const id = useId();
  useLayoutEffect(() => showFloatingPanel(id, hostName, children), [id, hostName, children]);
  useLayoutEffect(() => () => removeFloatingPanel(id), [id]);
  return null;
}

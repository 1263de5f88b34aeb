import type { ReactNode } from "react";
import { useHostRuntimeClient } from "@/host-runtime/use-host-runtime";
import { ToastApiProvider } from "@/ui/overlays/toast";
import type { ToastApi } from "@/ui/overlays/toast-host";
import { usePluginProps } from "../boundaries/plugin-props";
import { PluginRuntimeBoundary } from "../boundaries/plugin-runtime-boundary";
import type { PluginButtonEntry } from "../records/buttons";
import type { PluginButtonProps } from "../records/component-props";

/** A button where it stands, with what has to come along wherever parts of it are drawn. */
export interface ButtonView {
  entry: PluginButtonEntry;
  toast: ToastApi;
}

/** Stands around everything that belongs to a button: menus are drawn elsewhere on phones, and know none of it. */
export function ButtonEnvironment({ view, children }: { view: ButtonView; children: ReactNode }) {
  const { installation } = view.entry;
  const client = useHostRuntimeClient(installation.serverId);
  if (!client) return null;
  return (
    <ToastApiProvider api={view.toast}>
      <PluginRuntimeBoundary plugin={installation} client={client}>
        {children}
      </PluginRuntimeBoundary>
    </ToastApiProvider>
  );
}

/** What the plugin's own components get. */
export function useButtonProps({ installation, context }: PluginButtonEntry): PluginButtonProps {
  const props = usePluginProps(installation.serverId);
  return { ...context, ...props };
}

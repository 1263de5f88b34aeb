import { getSidebarCalloutStore } from "@/ui/callouts/sidebar-callout-store";
import { useActiveSidebarCallout } from "@/ui/callouts/use-active-sidebar-callout";
import { SidebarCallout } from "./sidebar-callout";

/** The one thing that is worth acting on now, if there is any. */
export function SidebarCalloutViewport() {
  const callout = useActiveSidebarCallout();
  if (!callout) return null;
  const dismiss = () => getSidebarCalloutStore().getState().dismiss(callout.id);
  return <SidebarCallout {...callout} onDismiss={callout.dismissible === false ? undefined : dismiss} />;
}

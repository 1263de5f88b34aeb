import { useWindowDimensions } from "react-native";
import { getSidebarCalloutStore } from "@/ui/callouts/sidebar-callout-store";
import { useActiveSidebarCallout } from "@/ui/callouts/use-active-sidebar-callout";
import { SidebarCallout } from "./sidebar-callout";

/** Below this, as on a phone that lies on its side, a card would leave the workspaces no room. */
const LOWEST_WINDOW = 480;

/** The one thing that is worth acting on now, if there is any. */
export function SidebarCalloutViewport() {
  const callout = useActiveSidebarCallout();
  const { height } = useWindowDimensions();
  if (!callout || height < LOWEST_WINDOW) return null;
  const dismiss = () => getSidebarCalloutStore().getState().dismiss(callout.id);
  return <SidebarCallout {...callout} onDismiss={callout.dismissible === false ? undefined : dismiss} />;
}

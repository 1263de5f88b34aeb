import { isCompactFormFactor } from "@/ui/use-compact-form-factor";
import { getPanelStore } from "./panel-store";

/** For who leads a person to a screen from outside of it: a side panel that lies over a compact one gives way. */
export function uncoverScreen(): void {
  if (isCompactFormFactor()) getPanelStore().getState().showMobileAgent();
}

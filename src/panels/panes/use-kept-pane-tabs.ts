import { useState } from "react";
import { keepPaneTabDescriptors, type WorkspacePaneTabDescriptor } from "./pane-state";

/** These tabs, of which those that show the same as before are the same objects: what draws them has nothing to do. */
export function useKeptPaneTabs(given: readonly WorkspacePaneTabDescriptor[]): readonly WorkspacePaneTabDescriptor[] {
  const [known, setKnown] = useState(given);
  const tabs = keepPaneTabDescriptors(known, given);
  if (tabs !== known) setKnown(tabs);
  return tabs;
}

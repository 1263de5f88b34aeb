import type { WorkspacePaneTabDescriptor } from "@/panels/panes/pane-state";
import type { WorkspacePlace } from "@/session/workspace-identity";

interface Props extends WorkspacePlace {
  tab: WorkspacePaneTabDescriptor;
}

/** Only pages have a title. */
export function WorkspaceDocumentTitleEffectSlot(_props: Props) {
  return null;
}

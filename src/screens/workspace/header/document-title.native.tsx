import type { WorkspacePaneTabDescriptor } from "@/panels/panes/pane-state";
import type { WorkspacePlace } from "@/session/workspace-identity";

/** Only pages have a title. */
export function WorkspaceDocumentTitle(_props: WorkspacePlace & { tab: WorkspacePaneTabDescriptor }) {
  return null;
}

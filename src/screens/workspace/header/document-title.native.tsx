import type { WorkspacePlace } from "@/session/workspace-identity";

interface Props extends WorkspacePlace {
  tab: unknown;
}

/** Only pages have a title. */
export function WorkspaceDocumentTitleEffectSlot(_props: Props) {
  return null;
}

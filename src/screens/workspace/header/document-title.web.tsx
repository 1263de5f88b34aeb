import { useEffect } from "react";
import { useTranslation } from "react-i18next";
import type { WorkspacePaneTabDescriptor } from "@/panels/panes/pane-state";
import { WorkspaceTabPresentationResolver } from "@/panels/tab-presentation/tab-presentation";
import type { WorkspacePlace } from "@/session/workspace-identity";

interface Props extends WorkspacePlace {
  /** Null while none is on screen. */
  tab: WorkspacePaneTabDescriptor | null;
}

/** The page is called as the tab that it shows. */
export function WorkspaceDocumentTitleEffectSlot({ tab, ...place }: Props) {
  const { t } = useTranslation();
  if (!tab) return <WorkspaceDocumentTitleEffect title="" />;
  return (
    <WorkspaceTabPresentationResolver tab={tab} {...place}>
      {({ label, titleState }) => (
        <WorkspaceDocumentTitleEffect title={titleState === "loading" ? t("workspace.tabs.loading") : label.trim()} />
      )}
    </WorkspaceTabPresentationResolver>
  );
}

function WorkspaceDocumentTitleEffect({ title }: { title: string }) {
  const { t } = useTranslation();
  const shown = title || t("workspace.tabs.fallback.workspace");
  useEffect(() => {
    document.title = shown;
  }, [shown]);
  return null;
}

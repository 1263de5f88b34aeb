import { useEffect } from "react";
import { useTranslation } from "react-i18next";
import type { WorkspacePaneTabDescriptor } from "@/panels/panes/pane-state";
import { WorkspaceTabPresentationResolver } from "@/panels/tab-presentation/tab-presentation";
import type { WorkspacePlace } from "@/session/workspace-identity";

interface Props extends WorkspacePlace {
  /** Null while none is on screen. */
  tab: WorkspacePaneTabDescriptor | null;
}

/** The app's own name. Other screens have no name of their own, and must not keep that of a tab. */
const ownTitle = document.title;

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
    return () => {
      // Unless another workspace has named the page by now.
      if (document.title === shown) document.title = ownTitle;
    };
  }, [shown]);
  return null;
}

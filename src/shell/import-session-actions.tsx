/*
 * Offers the same import function in two places: it is connected to sessionImport and put into the
 * command center as an action. The component renders null and works through its hooks alone.
 */
import { useEffect } from "react";
import { useTranslation } from "react-i18next";
import { useImportSession } from "@/screens/projects/import-session/use-import-session";
import { sessionImport } from "@/sidebar/frame/session-import";
import { getCommandCenterIcon } from "@/ui/commands/command-center-icon";
import type { CommandCenterContribution } from "@/ui/commands/command-center-registry";
import { useCommandCenterActions } from "@/ui/commands/use-command-center-actions";
import { Import } from "@/ui/icons";
import { clearCommandCenterFocusRestoreElement } from "@/ui/keyboard/command-center-focus-restore";

/** Lets the sidebar and the command center import a session from anywhere. */
export function ImportSessionActions() {
  const { t } = useTranslation();
  const importSession = useImportSession();
  // What connect returns is the effect's cleanup, so it runs before a changed importSession is
  // connected.
  useEffect(() => sessionImport.connect(importSession), [importSession]);
  // Built on every render, so the titles follow the current translation.
  const action: CommandCenterContribution = {
    id: "import-session",
    group: "actions",
    groupRank: 0,
    rank: 2,
    visibility: "always",
    keywords: ["import", "session", "terminal"],
    presentation: {
      kind: "action",
      sectionTitle: t("shell.commandCenter.actions"),
      title: t("importSession.title"),
      icon: getCommandCenterIcon(Import),
    },
    run() {
      // Comes first, so that the remembered element is already forgotten when the import begins.
      clearCommandCenterFocusRestoreElement();
      importSession();
    },
  };
  useCommandCenterActions({ sourceId: "import-session", enabled: true, actions: [action] });
  return null;
}

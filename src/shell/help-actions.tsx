/*
 * Registers two entries with the command center under the source "help" and draws nothing itself.
 * The titles are translated while rendering, so they follow a change of language. Running an entry
 * opens the changelog or the diagnostics through their stores.
 */
import { useTranslation } from "react-i18next";
import { openChangelog } from "@/chrome/changelog/changelog-store";
import { useAppDiagnosticStore } from "@/chrome/diagnostics/app-diagnostic-store";
import { getCommandCenterIcon } from "@/ui/commands/command-center-icon";
import type { CommandCenterContribution } from "@/ui/commands/command-center-registry";
import { useCommandCenterActions } from "@/ui/commands/use-command-center-actions";
import { Gift, Stethoscope } from "@/ui/icons";

/**
 * Spread into both entries. `as const` keeps "actions" and "query" as literal types, where a plain
 * object would widen them to `string`.
 */
const place = { group: "actions", groupRank: 0, visibility: "query" } as const;

/** The command center's entries about the app itself: what is new, and help. */
export function HelpActions() {
  const { t } = useTranslation();
  const actions: CommandCenterContribution[] = [
    {
      ...place,
      id: "whats-new",
      rank: 20,
      keywords: ["changelog", "release", "notes", "version", "update"],
      presentation: { kind: "action", title: t("sidebar.help.whatsNew"), icon: getCommandCenterIcon(Gift) },
      run: openChangelog,
    },
    {
      ...place,
      id: "diagnostics",
      rank: 21,
      keywords: ["report", "debug", "log", "problem", "support"],
      presentation: { kind: "action", title: t("sidebar.help.diagnostics"), icon: getCommandCenterIcon(Stethoscope) },
      // The store is read when the entry runs, so this component does not subscribe to it.
      run: () => useAppDiagnosticStore.getState().open(),
    },
  ];
  useCommandCenterActions({ sourceId: "help", enabled: true, actions });
  return null;
}

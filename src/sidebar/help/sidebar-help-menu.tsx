/*
 * Draws the help button and its menu: shortcuts, changelog and diagnostics first, then two links
 * for reporting a problem, then the versions of the app and of each host. Entries open dialogs
 * through their own stores or hand an address to openExternalUrl, so nothing is kept here. The
 * host lines follow the list of hosts, and each reads its own connection and session.
 */
import { useTranslation } from "react-i18next";
import { formatVersionWithPrefix } from "@/base/version-text";
import { openChangelog } from "@/chrome/changelog/changelog-store";
import { useAppDiagnosticStore } from "@/chrome/diagnostics/app-diagnostic-store";
import { resolveAppVersion } from "@/device/app-version";
import { useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { useHostName, useHosts } from "@/host-runtime/use-hosts";
import { COMMUNITY_CHAT_URL, NEW_ISSUE_URL } from "@/navigation/product-pages";
import { useSessionStore } from "@/session/use-session-store";
import { DiscordIcon, GitHubIcon } from "@/ui/brand-icons";
import { Activity, CircleQuestionMark, Gift, Keyboard } from "@/ui/icons";
import { keyboardShortcutsStore } from "@/ui/keyboard/keyboard-shortcuts-store";
import { useKeyboardShortcutsAvailable } from "@/ui/keyboard/use-keyboard-shortcuts-available";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuHint,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
} from "@/ui/menu/dropdown-menu";
import { IconMenuTrigger } from "@/ui/menu/icon-menu-trigger";
import { useOpenExternalUrl } from "@/ui/overlays/use-open-external-url";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { menuGlyph } from "../display/menu-glyph";

/** Help, ways to say what is wrong, and which versions are running. */
export function SidebarHelpMenu() {
  // Stores are read with getState inside the handlers, at the moment of the press. The menu
  // therefore doesn't draw anew when a dialog opens or closes.
  const { t } = useTranslation();
  // With no hosts the menu ends with the app's own version. Otherwise one line follows for each
  // host, keyed by serverId, so a line stays with its host when the order changes.
  const hosts = useHosts();
  // On compact windows the menu comes as a sheet that already bears a title, so the first section
  // goes without its label. The label for reporting stays in both forms, as it parts the second
  // section from the first.
  const isCompact = useIsCompactFormFactor();
  // Where shortcuts aren't available the entry is left out altogether, not greyed.
  const hasShortcuts = useKeyboardShortcutsAvailable();
  // Obtained as a hook during drawing, since the handlers that use it run later, when hooks may no
  // longer be called.
  const openExternalUrl = useOpenExternalUrl();
  return (
    <DropdownMenu compactMode="sheet">
      <IconMenuTrigger icon={CircleQuestionMark} label={t("sidebar.help.trigger")} testID="sidebar-help" />
      <DropdownMenuContent
        side="top"
        align="end"
        offset={8}
        width={280}
        sheetTitle={t("sidebar.help.trigger")}
        testID="sidebar-help-menu"
      >
        {/* A sheet has a title of its own. */}
        {!isCompact && <DropdownMenuLabel>{t("sidebar.help.sectionHelp")}</DropdownMenuLabel>}
        {hasShortcuts && (
          <DropdownMenuItem
            leading={menuGlyph(Keyboard)}
            testID="sidebar-help-shortcuts"
            onSelect={() => keyboardShortcutsStore.getState().setShortcutsDialogOpen(true)}
          >
            {t("sidebar.help.shortcuts")}
          </DropdownMenuItem>
        )}
        <DropdownMenuItem leading={menuGlyph(Gift)} testID="sidebar-help-changelog" onSelect={openChangelog}>
          {t("sidebar.help.whatsNew")}
        </DropdownMenuItem>
        <DropdownMenuItem
          leading={menuGlyph(Activity)}
          testID="sidebar-help-diagnostics"
          onSelect={() => useAppDiagnosticStore.getState().open()}
        >
          {t("sidebar.help.diagnostics")}
        </DropdownMenuItem>
        <DropdownMenuSeparator />
        <DropdownMenuLabel>{t("sidebar.help.reportIssue")}</DropdownMenuLabel>
        <DropdownMenuItem
          leading={menuGlyph(DiscordIcon)}
          testID="sidebar-help-discord"
          onSelect={() => openExternalUrl(COMMUNITY_CHAT_URL)}
        >
          {t("sidebar.help.discord")}
        </DropdownMenuItem>
        <DropdownMenuItem
          leading={menuGlyph(GitHubIcon)}
          testID="sidebar-help-github"
          onSelect={() => openExternalUrl(NEW_ISSUE_URL)}
        >
          {t("sidebar.help.github")}
        </DropdownMenuItem>
        <DropdownMenuSeparator />
        <DropdownMenuHint trailing={formatVersionWithPrefix(resolveAppVersion())} testID="sidebar-help-version">
          {t("sidebar.help.appName")}
        </DropdownMenuHint>
        {hosts.map(({ serverId }) => (
          <HostVersionHint key={serverId} serverId={serverId} />
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

/** Which version a host runs, as long as it is there to tell. */
function HostVersionHint({ serverId }: { serverId: string }) {
  // A component for each host, because the hooks below need a serverId and may not be called in a
  // loop over a list whose length can change.
  const { t } = useTranslation();
  // Decides between version and offline text. A version that the session still holds is not shown
  // once the connection is gone.
  const isConnected = useHostRuntimeIsConnected(serverId);
  // Selects the version alone, so other changes in the session don't draw this line anew. It is
  // undefined while there is no session for the host or its server info has not come in, and
  // formatVersionWithPrefix has to cope with that when the host is connected.
  const version = useSessionStore(({ sessions }) => sessions.get(serverId)?.serverInfo?.version);
  // useHostName is a hook although it stands among the children. It must be reached at each
  // drawing, so it can't be moved behind a condition.
  return (
    <DropdownMenuHint
      trailing={isConnected ? formatVersionWithPrefix(version) : t("settings.about.offline")}
      testID={`sidebar-help-host-version-${serverId}`}
    >
      {useHostName(serverId)}
    </DropdownMenuHint>
  );
}

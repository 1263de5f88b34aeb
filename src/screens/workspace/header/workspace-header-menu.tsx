/*
 * Builds the menu in a workspace's header from callbacks that the caller supplies. Entries for
 * creating things come first, then those for the workspace itself, then the terminals; without the
 * create actions only the middle group remains. What a callback's absence means differs by entry:
 * some disappear, others stay but are disabled. The menu keeps no state, and apart from the
 * terminal profiles, which it reads from the host's config, it shows only what its props allow.
 */
import { router } from "expo-router";
import { useTranslation } from "react-i18next";
import { useDaemonConfig } from "@/host-runtime/daemon-config/use-daemon-config";
import { buildSettingsHostSectionRoute } from "@/navigation/settings-routes";
import type { TerminalProfile } from "@/protocol/terminal-records";
import { Copy, Ellipsis, Globe, Import, Settings, SquarePen } from "@/ui/icons";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
} from "@/ui/menu/dropdown-menu";
import { IconMenuTrigger } from "@/ui/menu/icon-menu-trigger";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { TerminalProfileIcon } from "@/workspace/terminal-profiles/terminal-profile-icon";
import { getTerminalProfileIcon, resolveTerminalProfiles } from "@/workspace/terminal-profiles/terminal-profiles";

/** What can be done with a workspace as a whole. */
export interface WorkspaceHeaderMenuActions {
  /** Null while the workspace has no directory. */
  onCopyPath: (() => void) | null;
  /** Null without a branch. */
  onCopyBranchName: (() => void) | null;
  /** Null while it cannot be done. Absent where there is nothing that imports. */
  onImportSession?: (() => void) | null;
  /** Null while there is no setup to speak of. */
  onShowSetup: (() => void) | null;
}

/** Where there is no row of tabs: what that offers too. */
export interface WorkspaceHeaderCreateActions {
  /**
   * Used by the terminal entries alone: it selects the host whose profiles are listed and whose
   * settings page opens for editing them.
   */
  serverId: string;
  onNewAgent: () => void;
  /** Null where no tab can show a page. */
  onNewBrowser: (() => void) | null;
  /** Null where no tab can show a terminal. */
  onNewTerminal: (profile?: TerminalProfile) => void;
  /**
   * Disables the plain terminal entry and each profile's entry. Editing the profiles stays
   * possible meanwhile.
   */
  isTerminalBusy: boolean;
}

interface Props {
  actions: WorkspaceHeaderMenuActions;
  /**
   * Null leaves out the agent, browser and terminal entries, for a place where something else
   * already offers them.
   */
  create: WorkspaceHeaderCreateActions | null;
}

/**
 * One label names both the trigger and the sheet that replaces the drop-down in compact mode, so
 * the two cannot drift apart.
 */
export function WorkspaceHeaderMenu({ actions, create }: Props) {
  const { t } = useTranslation();
  const label = t("workspace.header.actions.workspaceActions");
  return (
    <DropdownMenu compactMode="sheet">
      <IconMenuTrigger icon={Ellipsis} label={label} testID="workspace-header-menu-trigger" />
      <DropdownMenuContent align="start" width={220} sheetTitle={label} testID="workspace-header-menu">
        {create && <CreateItems {...create} />}
        <WorkspaceItems {...actions} />
        {create?.onNewTerminal && <TerminalItems {...create} onNewTerminal={create.onNewTerminal} />}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

/**
 * Gives the entries' icons one size and colour. The type of Copy serves as the type for the other
 * icons too.
 */
const iconOf = (icon: typeof Copy) => <ThemedIcon icon={icon} size={16} color={foregroundMuted} />;

/**
 * A new agent can be asked for whenever this group is drawn. The browser entry is left out, not
 * disabled, when its callback is null.
 */
function CreateItems({ onNewAgent, onNewBrowser }: WorkspaceHeaderCreateActions) {
  const { t } = useTranslation();
  return (
    <>
      <DropdownMenuItem leading={iconOf(SquarePen)} testID="workspace-header-new-agent" onSelect={onNewAgent}>
        {t("workspace.header.actions.newAgent")}
      </DropdownMenuItem>
      {onNewBrowser && (
        <DropdownMenuItem leading={iconOf(Globe)} testID="workspace-header-new-browser" onSelect={onNewBrowser}>
          {t("workspace.header.actions.newBrowser")}
        </DropdownMenuItem>
      )}
    </>
  );
}

/**
 * Copying the path stays in view and is disabled without a callback, while the branch and setup
 * entries disappear. Importing has three cases, hence the comparison with undefined: absent hides
 * the entry, null shows it disabled, and a function enables it. The separator belongs to the setup
 * entry, so none is left dangling at the end when there is no setup.
 */
function WorkspaceItems({ onCopyPath, onCopyBranchName, onImportSession, onShowSetup }: WorkspaceHeaderMenuActions) {
  const { t } = useTranslation();
  return (
    <>
      <DropdownMenuItem
        leading={iconOf(Copy)}
        disabled={!onCopyPath}
        testID="workspace-header-copy-path"
        onSelect={() => onCopyPath?.()}
      >
        {t("workspace.header.actions.copyPath")}
      </DropdownMenuItem>
      {onCopyBranchName && (
        <DropdownMenuItem leading={iconOf(Copy)} testID="workspace-header-copy-branch-name" onSelect={onCopyBranchName}>
          {t("workspace.header.actions.copyBranchName")}
        </DropdownMenuItem>
      )}
      {onImportSession !== undefined && (
        <DropdownMenuItem
          leading={iconOf(Import)}
          disabled={!onImportSession}
          testID="workspace-header-import-agent"
          onSelect={() => onImportSession?.()}
        >
          {t("workspace.header.actions.importSession")}
        </DropdownMenuItem>
      )}
      {onShowSetup && (
        <>
          <DropdownMenuSeparator />
          <DropdownMenuItem leading={iconOf(Settings)} testID="workspace-header-show-setup" onSelect={onShowSetup}>
            {t("workspace.header.actions.showSetup")}
          </DropdownMenuItem>
        </>
      )}
    </>
  );
}

interface TerminalItemsProps extends WorkspaceHeaderCreateActions {
  onNewTerminal: (profile?: TerminalProfile) => void;
}

/**
 * The plain entry calls back without a profile, and each listed one passes its own. The arrow
 * functions matter: handing the callback over directly would let any argument of onSelect arrive
 * as the profile. Until there is a config, the profiles are resolved from undefined. Profile ids
 * serve as React keys and so must differ within the list.
 */
function TerminalItems({ serverId, onNewTerminal, isTerminalBusy }: TerminalItemsProps) {
  const { t } = useTranslation();
  const { config } = useDaemonConfig(serverId);
  return (
    <>
      <DropdownMenuSeparator />
      <DropdownMenuLabel>{t("workspace.tabs.actions.terminalProfilesMenu")}</DropdownMenuLabel>
      <DropdownMenuItem
        leading={<TerminalProfileIcon size={16} />}
        disabled={isTerminalBusy}
        testID="workspace-header-new-terminal"
        onSelect={() => onNewTerminal()}
      >
        {t("workspace.header.actions.newTerminal")}
      </DropdownMenuItem>
      {resolveTerminalProfiles(config?.terminalProfiles).map((profile) => (
        <DropdownMenuItem
          key={profile.id}
          leading={<TerminalProfileIcon iconKey={getTerminalProfileIcon(profile)} size={16} />}
          disabled={isTerminalBusy}
          onSelect={() => onNewTerminal(profile)}
        >
          {profile.name}
        </DropdownMenuItem>
      ))}
      <DropdownMenuSeparator />
      <DropdownMenuItem
        testID="workspace-header-edit-terminal-profiles"
        onSelect={() => router.push(buildSettingsHostSectionRoute(serverId, "terminals"))}
      >
        {t("workspace.tabs.actions.editTerminalProfiles")}
      </DropdownMenuItem>
    </>
  );
}

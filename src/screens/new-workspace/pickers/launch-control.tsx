/*
 * Offers what a new workspace opens with and reports the choice as a `LaunchTarget`. The parent
 * holds the target; from it and the host's profiles the matching profile is worked out on each
 * render, and that decides the trigger's icon, its text and which row is marked. The last row
 * picks nothing: it leaves for the host's terminal settings, where the profiles are managed.
 */
import { router } from "expo-router";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { buildSettingsHostSectionRoute } from "@/navigation/settings-routes";
import type { TerminalProfile } from "@/protocol/terminal-records";
import { ChevronDown, MessageSquare, SquareTerminal } from "@/ui/icons";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from "@/ui/menu/dropdown-menu";
import { Tooltip, TooltipContent, TooltipTrigger } from "@/ui/overlays/tooltip";
import { ICON_SIZE } from "@/ui/theme/scales";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { TerminalProfileIcon } from "@/workspace/terminal-profiles/terminal-profile-icon";
import {
  formatResolvedCommand,
  getTerminalProfileIcon,
  substitutePrompt,
} from "@/workspace/terminal-profiles/terminal-profiles";
import {
  BLANK_TERMINAL_PROFILE_ID,
  CHAT_LAUNCH_TARGET,
  isBlankTerminalTarget,
  resolveLaunchProfile,
  terminalLaunchTarget,
  type LaunchTarget,
} from "../model/launch-target";
import { BadgeIcon, badgeStyle } from "./picker-badge";

interface Props {
  /**
   * Needed just for the way to the settings of this host; the profiles come in ready through
   * `profiles`.
   */
  serverId: string;
  target: LaunchTarget;
  /**
   * One row each, in the order given, below the chat and the blank terminal. The row's description
   * is the profile's command with an empty prompt put in.
   */
  profiles: readonly TerminalProfile[];
  disabled: boolean;
  /**
   * Gets a whole target, not an id. The blank terminal goes the same way as a profile, through
   * `terminalLaunchTarget`, with an id reserved for it.
   */
  onChange: (target: LaunchTarget) => void;
}

/** What the workspace starts with: a chat, a terminal, or one of the host's terminal profiles. */
export function LaunchControl({ serverId, target, profiles, disabled, onChange }: Props) {
  const { t } = useTranslation();
  // Held here, not left to the menu, because the tooltip needs it too: on desktop it is off while
  // the menu is open, so the two do not cover one another.
  const [isOpen, setOpen] = useState(false);
  // Null when the target resolves to none of the profiles. Then the trigger shows its general
  // label alone and no profile row is marked, since `profile?.id` is undefined and equals no row's
  // id.
  const profile = resolveLaunchProfile(target, profiles);
  // Names just the kind of target. With a profile called "Build" the trigger reads the terminal
  // label followed by a muted "Build"; for a blank terminal the label stands alone.
  const label = target.kind === "chat" ? t("newWorkspace.launch.chat") : t("newWorkspace.launch.terminal");
  return (
    <DropdownMenu open={isOpen} onOpenChange={setOpen}>
      <Tooltip enabledOnDesktop={!isOpen}>
        <TooltipTrigger asChild>
          <DropdownMenuTrigger
            accessibilityLabel={t("newWorkspace.tooltips.launch")}
            disabled={disabled}
            style={(state) => [badgeStyle(state, disabled), styles.trigger]}
          >
            <TriggerIcon target={target} profile={profile} />
            <Text numberOfLines={1} style={styles.label}>
              {label}
              {profile && <Text style={styles.profile}> {profile.name}</Text>}
            </Text>
            <ThemedIcon icon={ChevronDown} size={ICON_SIZE.sm} color={foregroundMuted} />
          </DropdownMenuTrigger>
        </TooltipTrigger>
        <TooltipContent side="top" align="center" offset={8}>
          {t("newWorkspace.tooltips.launch")}
        </TooltipContent>
      </Tooltip>
      <DropdownMenuContent align="end" offset={8} width={260} sheetTitle={t("newWorkspace.launch.title")}>
        <DropdownMenuItem
          leading={<BadgeIcon icon={MessageSquare} />}
          selected={target.kind === "chat"}
          onSelect={() => onChange(CHAT_LAUNCH_TARGET)}
        >
          {t("newWorkspace.launch.chat")}
        </DropdownMenuItem>
        <DropdownMenuLabel>{t("newWorkspace.launch.terminal")}</DropdownMenuLabel>
        <DropdownMenuItem
          leading={<BadgeIcon icon={SquareTerminal} />}
          selected={isBlankTerminalTarget(target)}
          onSelect={() => onChange(terminalLaunchTarget(BLANK_TERMINAL_PROFILE_ID))}
        >
          {t("newWorkspace.launch.terminal")}
        </DropdownMenuItem>
        {profiles.map((each) => (
          <DropdownMenuItem
            key={each.id}
            leading={<TerminalProfileIcon iconKey={getTerminalProfileIcon(each)} />}
            description={formatResolvedCommand(substitutePrompt(each, ""))}
            selected={profile?.id === each.id}
            onSelect={() => onChange(terminalLaunchTarget(each.id))}
          >
            {each.name}
          </DropdownMenuItem>
        ))}
        <DropdownMenuSeparator />
        <DropdownMenuItem muted onSelect={() => router.push(buildSettingsHostSectionRoute(serverId, "terminals"))}>
          {t("newWorkspace.launch.manageProfiles")}
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

/**
 * A resolved profile's own icon goes before the general one for chat or terminal, so the trigger
 * matches the marked row.
 */
function TriggerIcon({ target, profile }: { target: LaunchTarget; profile: TerminalProfile | null }) {
  if (profile) return <TerminalProfileIcon iconKey={getTerminalProfileIcon(profile)} />;
  return (
    <View>
      <BadgeIcon icon={target.kind === "chat" ? MessageSquare : SquareTerminal} />
    </View>
  );
}

/**
 * `trigger` comes after the badge style in the style array, so its `flexShrink: 0` overrides the
 * badge's 1: this control keeps its width when the row gets tight.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  trigger: { flexDirection: "row", alignItems: "center", gap: spacing[1], flexShrink: 0 },
  label: { flexShrink: 1, color: colors.foreground, ...text.body },
  profile: { color: colors.foregroundMuted },
}));

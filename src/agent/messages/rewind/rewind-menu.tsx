/*
 * Offers the ways in which an agent can go back to a message, as a menu with a warning on top. The
 * capability flags pick the entries from `modes`, and the translated labels replace the English
 * ones. A choice first tells `useReturnToField` whether the message comes back to the field, then
 * hands the mode and the text to `onRewind` and passes its promise on to `MessageMenu`.
 */
import { useMemo } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { AgentRewindMode } from "@/protocol/agent-messages";
import type { AgentCapabilityFlags } from "@/protocol/agent-records";
import { FileText, Layers, MessageSquare, Undo2 } from "@/ui/icons";
import { DropdownMenuSeparator } from "@/ui/menu/dropdown-menu";
import { ICON_SIZE } from "@/ui/theme/scales";
import { useReturnToField } from "@/ui/keyboard/use-return-to-field";
import { MessageMenu } from "../message-menu";
import { shouldRestoreComposerForRewindMode } from "./rewind-composer-restore";
import type { RewindVariables } from "./use-rewind-agent-mutation";

interface RewindMenuItem {
  mode: AgentRewindMode;
  label: string;
  testID: string;
}

type RewindLabels = Partial<Record<AgentRewindMode, string>>;

/**
 * The order here is the order on screen. Each mode hangs on its own flag: `supportsRewindBoth` is
 * not worked out from the other two, so an agent with those but without it gets two entries. The
 * labels serve where the caller gives none.
 */
const modes = [
  { mode: "conversation", flag: "supportsRewindConversation", label: "Rewind conversation" },
  { mode: "files", flag: "supportsRewindFiles", label: "Rewind files" },
  { mode: "both", flag: "supportsRewindBoth", label: "Rewind conversation and files" },
] as const;

/**
 * A further mode needs an icon here, as the menu looks it up by mode.
 */
const icons = { conversation: MessageSquare, files: FileText, both: Layers };

/** What an agent can take back, in the order of the menu. */
export function resolveRewindMenuItems(
  capabilities: AgentCapabilityFlags | undefined,
  labels: RewindLabels = {},
): RewindMenuItem[] {
  // With the flags for files and for both set, this gives "files" and then "both". Missing
  // capabilities give an empty list, since every flag then reads as undefined.
  return modes
    .filter(({ flag }) => capabilities?.[flag])
    .map(({ mode, label }) => ({ mode, label: labels[mode] ?? label, testID: `rewind-menu-${mode}` }));
}

export function useRewindCapabilities(
  capabilities: AgentCapabilityFlags | undefined,
  labels: RewindLabels,
): RewindMenuItem[] {
  // This saves work only if the caller keeps the same `labels` object between renders.
  return useMemo(() => resolveRewindMenuItems(capabilities, labels), [capabilities, labels]);
}

interface Props {
  capabilities: AgentCapabilityFlags | undefined;
  /** The message to which the agent goes back. */
  rewoundText: string;
  onRewind: (variables: RewindVariables) => Promise<unknown>;
  isPending?: boolean;
  testID?: string;
}

export function RewindMenu({ capabilities, rewoundText, onRewind, isPending = false, testID = "rewind-menu" }: Props) {
  const { t } = useTranslation();
  // Made anew only when `t` changes; a fresh object at each render would have the items worked out
  // each time.
  const labels = useMemo(
    () => ({
      conversation: t("rewind.actions.conversation"),
      files: t("rewind.actions.files"),
      both: t("rewind.actions.both"),
    }),
    [t],
  );
  const items = useRewindCapabilities(capabilities, labels);
  // The message goes, and with it this menu.
  const setUsed = useReturnToField();
  // This has to stay below the hooks: capabilities can come or go between renders, and React needs
  // the same hooks in each of them.
  if (items.length === 0) return null;
  return (
    <MessageMenu
      icon={Undo2}
      iconSize={ICON_SIZE.md}
      label={t("rewind.tooltip")}
      header={
        <>
          <View style={styles.header}>
            <Text style={styles.warning}>{t("rewind.warning")}</Text>
          </View>
          <DropdownMenuSeparator />
        </>
      }
      choices={items.map(({ mode, label, testID: itemTestID }) => ({
        id: mode,
        label,
        icon: icons[mode],
        testID: itemTestID,
      }))}
      onChoose={(mode) => {
        // Told before the rewind starts, as the menu may be gone by the time it ends.
        // "conversation" and "both" give true; "files" gives false, since the message stays where
        // it is.
        setUsed(shouldRestoreComposerForRewindMode(mode));
        return onRewind({ mode, rewoundText });
      }}
      align="end"
      disabled={isPending}
      testID={testID}
    />
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  header: { paddingHorizontal: spacing[3], paddingVertical: spacing[2] },
  warning: { color: colors.foregroundMuted, ...text.caption },
}));

/*
 * Draws the rows that give a host its name, colour and badge, with a preview of the badge below.
 * The rows show what the profile holds, and a choice in a menu goes straight to useHostMutations
 * with no draft in between, so a row changes when a new profile comes down. The badge's form is
 * worked out from the appearance and from whether this is the local host; while there is none, its
 * row and the preview are left out.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useLocalDaemonServerIdState } from "@/host-runtime/desktop-daemon/use-local-daemon-server-id";
import {
  HOST_BADGE_DISPLAYS,
  HOST_COLORS,
  resolveHostBadgeDisplay,
  type HostBadgeDisplay,
  type HostColor,
} from "@/host-runtime/hosts/host-appearance";
import type { HostProfile } from "@/host-runtime/hosts/host-profile";
import { useHostMutations } from "@/host-runtime/use-hosts";
import { HostBadge } from "@/ui/badges/host-badge";
import { IconButton } from "@/ui/controls/icon-button";
import { inlineDynamicStyle } from "@/ui/controls/inline-dynamic-style";
import { Pencil } from "@/ui/icons";
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem } from "@/ui/menu/dropdown-menu";
import { DropdownTrigger } from "@/ui/menu/dropdown-trigger";
import { useToast } from "@/ui/overlays/toast";
import { AdaptiveRenameModal } from "@/ui/rename-dialog/adaptive-rename-modal";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsRow } from "@/ui/settings-rows/settings-row";
import { SettingsSection } from "@/ui/settings-rows/settings-section";
import { identityColor } from "@/ui/theme/identity-colors";
import { ICON_SIZE } from "@/ui/theme/scales";

/** How a host is named and told apart, on this device alone. */
export function HostAppearanceSection({ host }: { host: HostProfile }) {
  const { t } = useTranslation();
  const toast = useToast();
  const local = useLocalDaemonServerIdState();
  const { setHostColor, setHostBadgeDisplay } = useHostMutations();
  const { serverId, appearance } = host;
  // Finding the local daemon's id takes a while. Until it is resolved, isLocalHost is false merely
  // because nothing is known yet, and the pending flag tells that apart from a real no. With the
  // status resolved to another id, both are false.
  const badgeDisplay = resolveHostBadgeDisplay({
    appearance,
    isLocalHost: local.status === "resolved" && local.serverId === serverId,
    localHostResolutionPending: local.status !== "resolved",
  });
  // Takes the promise of a write that has already begun. Nobody waits for it, so the catch is what
  // turns a failure into a toast instead of an unhandled rejection.
  const save = (change: Promise<unknown>) => void change.catch(() => toast.error(t("common.errors.unableToSave")));
  return (
    <SettingsSection title={t("settings.host.appearance.title")}>
      <SettingsCard>
        <NameRow host={host} />
        <ColorRow color={appearance.color} onChange={(color) => save(setHostColor(serverId, color))} />
        {badgeDisplay && (
          <BadgeDisplayRow
            badgeDisplay={badgeDisplay}
            onChange={(display) => save(setHostBadgeDisplay(serverId, display))}
          />
        )}
        {badgeDisplay && <BadgePreview host={host} badgeDisplay={badgeDisplay} />}
      </SettingsCard>
    </SettingsSection>
  );
}

function NameRow({ host: { serverId, label } }: { host: HostProfile }) {
  const { t } = useTranslation();
  const { renameHost } = useHostMutations();
  // Only says whether the dialog is open; the text being typed belongs to the dialog, which starts
  // from the present label.
  const [isRenaming, setRenaming] = useState(false);
  return (
    <SettingsRow label={t("settings.host.appearance.name.label")}>
      <View style={styles.name}>
        <Text numberOfLines={1} style={styles.nameText}>
          {label}
        </Text>
        <IconButton
          icon={Pencil}
          size="small"
          label={t("settings.host.daemon.rename.editLabel")}
          onPress={() => setRenaming(true)}
        />
      </View>
      <AdaptiveRenameModal
        visible={isRenaming}
        title={t("settings.host.daemon.rename.title")}
        initialValue={label}
        placeholder={t("settings.host.daemon.rename.placeholder")}
        submitLabel={t("settings.host.daemon.rename.submit")}
        onClose={() => setRenaming(false)}
        onSubmit={async (text) => {
          const name = text.trim();
          // Both sides are trimmed before they are compared, so " Box " typed over "Box" counts as
          // no change and nothing is written. A rejection of renameHost is not caught here and
          // passes on to the modal.
          if (name !== label.trim()) await renameHost(serverId, name);
        }}
      />
    </SettingsRow>
  );
}

/**
 * The border is part of the base style, so "none", which gets no fill, still shows as an empty
 * ring. React Native skips the false that the condition then leaves in the style array.
 */
function ColorSwatch({ color }: { color: HostColor }) {
  return (
    <View style={[styles.swatch, color !== "none" && inlineDynamicStyle({ backgroundColor: identityColor(color) })]} />
  );
}

interface ColorRowProps {
  color: HostColor;
  onChange: (color: HostColor) => void;
}

function ColorRow({ color, onChange }: ColorRowProps) {
  const { t } = useTranslation();
  // The key is built from the colour's own id, so each entry of HOST_COLORS needs a text under
  // color.options. The same text is shown on the trigger and read out in its accessibility label.
  const value = t(`settings.host.appearance.color.options.${color}`);
  return (
    <SettingsRow label={t("settings.host.appearance.color.label")}>
      <DropdownMenu>
        <DropdownTrigger
          accessibilityLabel={t("settings.host.appearance.color.accessibilityLabel", { value })}
          leading={<ColorSwatch color={color} />}
        >
          {value}
        </DropdownTrigger>
        <DropdownMenuContent side="bottom" align="end" width={200}>
          {HOST_COLORS.map((each) => (
            <DropdownMenuItem
              key={each}
              selected={each === color}
              leading={<ColorSwatch color={each} />}
              onSelect={() => onChange(each)}
            >
              {t(`settings.host.appearance.color.options.${each}`)}
            </DropdownMenuItem>
          ))}
        </DropdownMenuContent>
      </DropdownMenu>
    </SettingsRow>
  );
}

interface BadgeDisplayRowProps {
  /**
   * Has a value in every case, since the section mounts the row only once resolveHostBadgeDisplay
   * has given one.
   */
  badgeDisplay: HostBadgeDisplay;
  onChange: (display: HostBadgeDisplay) => void;
}

/**
 * Works as ColorRow does, without swatches: the present form marks the selected item, and onChange
 * hands the choice up to be saved. A new entry in HOST_BADGE_DISPLAYS appears in the menu by
 * itself but needs its text under badge.options.
 */
function BadgeDisplayRow({ badgeDisplay, onChange }: BadgeDisplayRowProps) {
  const { t } = useTranslation();
  const value = t(`settings.host.appearance.badge.options.${badgeDisplay}`);
  return (
    <SettingsRow label={t("settings.host.appearance.badge.label")}>
      <DropdownMenu>
        <DropdownTrigger accessibilityLabel={t("settings.host.appearance.badge.accessibilityLabel", { value })}>
          {value}
        </DropdownTrigger>
        <DropdownMenuContent side="bottom" align="end" width={200}>
          {HOST_BADGE_DISPLAYS.map((each) => (
            <DropdownMenuItem key={each} selected={each === badgeDisplay} onSelect={() => onChange(each)}>
              {t(`settings.host.appearance.badge.options.${each}`)}
            </DropdownMenuItem>
          ))}
        </DropdownMenuContent>
      </DropdownMenu>
    </SettingsRow>
  );
}

/** How the host shows on the rows of its workspaces. */
function BadgePreview({ host, badgeDisplay }: { host: HostProfile; badgeDisplay: HostBadgeDisplay }) {
  // A form of "hidden" leaves the sample workspace name alone, "name" adds the badge with the
  // host's label, and any other form adds the badge without it. Colour and label come from the
  // profile, so the preview follows what has been saved.
  const { t } = useTranslation();
  const { serverId, label, appearance } = host;
  return (
    <View style={styles.preview}>
      <Text numberOfLines={1} style={styles.previewName}>
        {t("settings.host.appearance.preview.workspaceName")}
      </Text>
      {badgeDisplay !== "hidden" && (
        <HostBadge serverId={serverId} label={label} color={appearance.color} showLabel={badgeDisplay === "name"} />
      )}
    </View>
  );
}

/**
 * In the name row, flexShrink and a minWidth of 0 let a long name be cut to its one line instead
 * of pushing the pencil out. The preview's minHeight keeps it at 56 or more, also when the badge
 * is hidden and only the sample name is left.
 */
const styles = StyleSheet.create(({ borderRadius, borderWidth, colors, spacing, text }) => ({
  name: { flexDirection: "row", alignItems: "center", gap: spacing[2], maxWidth: "100%" },
  nameText: { flexShrink: 1, minWidth: 0, color: colors.foregroundMuted, ...text.body },
  swatch: {
    width: ICON_SIZE.md,
    height: ICON_SIZE.md,
    borderWidth: borderWidth[1],
    borderColor: colors.foregroundExtraMuted,
    borderRadius: borderRadius.full,
  },
  preview: {
    gap: spacing[0.5],
    minHeight: 56,
    justifyContent: "center",
    paddingHorizontal: spacing[4],
    paddingVertical: spacing[3],
    backgroundColor: colors.surfaceSidebar,
  },
  previewName: { color: colors.foregroundMuted, ...text.body },
}));

/*
 * Decides which profile button a model row gets, and draws it. The row first calls
 * `resolveProfileAction`, which turns the number of profiles and the handlers at hand into one
 * action or none; only with an action does it render the button, which takes its label, icon and
 * test id from that action. Icons made for profiles are kept in a map shared by all rows.
 */
import { useState, type ComponentType } from "react";
import { useTranslation } from "react-i18next";
import { StyleSheet } from "react-native-unistyles";
import { IconButton } from "@/ui/controls/icon-button";
import { Plus } from "@/ui/icons";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import type { ProviderModelRow } from "../../models/provider-rows";
import { AgentProfileGlyph } from "../../profiles/agent-profile-glyph";
import type { AgentProfilePickerRow } from "../../profiles/use-agent-profile-picker";
import type { ModelBrowserActions } from "./browser-actions";

interface ProfileAction {
  /**
   * Also the key into `testIds` and the labels, so a new kind needs an entry in both.
   */
  kind: "create" | "edit" | "edit-all";
  /** Whose icon is shown. */
  profile?: AgentProfilePickerRow;
  run: () => void;
}

/** To make a profile of a model, or to change those that there are. None for a provider's own default. */
export function resolveProfileAction(
  { provider, modelId, modelLabel }: ProviderModelRow,
  profiles: readonly AgentProfilePickerRow[],
  { onCreateProfile, onEditProfile, onEditProfiles }: ModelBrowserActions,
): ProfileAction | undefined {
  // The last profile lends its icon to the button, and having none means that one can be created.
  // So 0 profiles give "create", 1 gives "edit", and 3 give "edit-all" with the icon of the third.
  const profile = profiles.at(-1);
  if (!modelId) return undefined;
  // Each branch yields undefined when its handler is missing; it does not fall back to another
  // action.
  if (!profile)
    return onCreateProfile && { kind: "create", run: () => onCreateProfile({ provider, modelId, name: modelLabel }) };
  if (profiles.length === 1) return onEditProfile && { kind: "edit", profile, run: () => onEditProfile(profile.id) };
  return onEditProfiles && { kind: "edit-all", profile, run: onEditProfiles };
}

const testIds = { create: "model-create-profile", edit: "model-edit-profile", "edit-all": "model-edit-profiles" };

interface Props {
  row: ProviderModelRow;
  action: ProfileAction;
  count: number;
  /** Otherwise it comes with the keyboard's focus. */
  isShown: boolean;
}

export function ModelRowProfileAction({ row, action: { kind, profile, run }, count, isShown }: Props) {
  const { t } = useTranslation();
  const isCompact = useIsCompactFormFactor();
  // Hiding only sets the opacity, so the button can still take the focus, and this state then
  // makes it visible.
  const [isFocused, setFocused] = useState(false);
  const label = {
    create: () => t("modelSelector.createProfileFromModel"),
    edit: () => t("modelSelector.editProfileLabel", { name: profile?.name ?? "" }),
    "edit-all": () => t("modelSelector.editProfilesCount", { count }),
  }[kind]();
  return (
    <IconButton
      icon={profile ? getProfileIcon(profile) : Plus}
      label={label}
      size="small"
      compact={isCompact}
      testID={`${testIds[kind]}-${row.provider}-${row.modelId}`}
      onFocus={() => setFocused(true)}
      onBlur={() => setFocused(false)}
      onPress={run}
      style={!isShown && !isFocused && styles.hidden}
    />
  );
}

/**
 * Lives as long as the module and is never emptied; it grows by one entry for each pair of icon
 * and colour.
 */
const icons = new Map<string, ComponentType<{ size: number; color: string }>>();

/** The same component for the same looks: a new one would be drawn as something else. */
function getProfileIcon({ icon, color }: AgentProfilePickerRow) {
  const key = `${icon}:${color}`;
  const known = icons.get(key);
  if (known) return known;
  // Takes only the size: the profile's own colour is used, whatever `color` the button passes.
  const Icon = ({ size }: { size: number }) => <AgentProfileGlyph icon={icon} color={color} size={size} />;
  icons.set(key, Icon);
  return Icon;
}

const styles = StyleSheet.create({ hidden: { opacity: 0 } });

/*
 * Draws the lines of the model browser: headings, profiles, providers and models, each from its
 * own kind of item. The pressable ones go through one shared row, which ties the keyboard's
 * position to the list row, while headings are drawn apart and take no active state. What a press
 * does is decided by the parent, which hands in `onPress`. The model row alone keeps state, the
 * hover that reveals its profile button, and that button lies over the row instead of inside it.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useHasFinePointer } from "@/device/has-fine-pointer";
import { LoadingSpinner } from "@/ui/controls/activity-indicator";
import { IconButton } from "@/ui/controls/icon-button";
import { Check, ChevronRight, Pencil, Plus, TriangleAlert } from "@/ui/icons";
import { ListRow, type ListRowProps } from "@/ui/row/list-row";
import { useActiveRow } from "@/ui/row/use-active-row";
import { ICON_SIZE } from "@/ui/theme/scales";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { buildProviderQualifiedDescription, type ProviderSelectorProvider } from "../../models/provider-rows";
import { AgentProfileGlyph } from "../../profiles/agent-profile-glyph";
import type { ModelBrowserActions } from "./browser-actions";
import type { BrowserItem } from "./browser-items";
import { ModelProviderGlyph } from "./model-provider-glyph";
import { ModelRowProfileAction, resolveProfileAction } from "./model-row-profile-action";

/**
 * `Extract` picks the one member of the union with this kind, so `RowProps<"model">` gives an
 * `item` whose `row` and `profiles` can be read without a check or a cast.
 */
interface RowProps<Kind extends BrowserItem["kind"]> {
  item: Extract<BrowserItem, { kind: Kind }>;
  /**
   * Only passed on, to find the provider's icon; rows without such an icon do not read it.
   */
  serverId: string | null;
  /** The keyboard is on it. */
  isActive: boolean;
  onPress: () => void;
}

/**
 * `isActive` is used twice: for the ref that `useActiveRow` returns and for the look of the row.
 * The omitted props are set here, so a caller cannot pass a `ref` or an `active` that disagrees
 * with it.
 */
function BrowserRow({ isActive, ...row }: Omit<ListRowProps, "ref" | "active" | "hovers"> & { isActive: boolean }) {
  return <ListRow ref={useActiveRow(isActive)} {...row} active={isActive} hovers />;
}

export function BrowserHeading({
  item,
  onEditProfiles,
}: Pick<RowProps<"heading">, "item"> & Pick<ModelBrowserActions, "onEditProfiles">) {
  const { t } = useTranslation();
  const isCompact = useIsCompactFormFactor();
  // The pencil needs both the profiles section and a handler. The title key is the section's own
  // name, except that "models" reads `modelSelector.title`.
  const isForProfiles = item.section === "profiles";
  return (
    <View style={styles.heading}>
      <Text role="heading" aria-level={3} style={styles.headingText}>
        {t(`modelSelector.${item.section === "models" ? "title" : item.section}`)}
      </Text>
      {isForProfiles && onEditProfiles && (
        <IconButton
          icon={Pencil}
          label={t("modelSelector.editProfilesLabel")}
          size="small"
          compact={isCompact}
          testID="model-profiles-edit"
          onPress={onEditProfiles}
        />
      )}
    </View>
  );
}

export function AgentProfilePickerRowView({ item: { profile }, isActive, onPress }: RowProps<"profile">) {
  return (
    <BrowserRow
      testID={`model-profile-row-${profile.id}`}
      label={profile.name}
      description={profile.summary}
      leading={<AgentProfileGlyph icon={profile.icon} color={profile.color} size={ICON_SIZE.sm} />}
      isActive={isActive}
      onPress={onPress}
    />
  );
}

/**
 * It needs no item, since the row looks the same wherever it stands.
 */
export function CreateAgentProfileRow({ isActive, onPress }: Pick<RowProps<"createProfile">, "isActive" | "onPress">) {
  const { t } = useTranslation();
  return (
    <BrowserRow
      testID="model-profiles-empty"
      label={t("modelSelector.createProfile")}
      leading={<ThemedIcon icon={Plus} size={ICON_SIZE.sm} color={foregroundMuted} />}
      isActive={isActive}
      onPress={onPress}
    />
  );
}

/**
 * Pressing it opens the provider's own models instead of choosing one, hence the chevron after the
 * state.
 */
export function GroupProviderButton({ item: { provider }, serverId, isActive, onPress }: RowProps<"provider">) {
  return (
    <BrowserRow
      testID={`model-provider-${provider.id}`}
      label={provider.label}
      leading={<ModelProviderGlyph provider={provider.id} serverId={serverId} size={ICON_SIZE.sm} />}
      trailing={
        <>
          <ModelState selection={provider.modelSelection} />
          <ThemedIcon icon={ChevronRight} size={ICON_SIZE.sm} color={foregroundMuted} />
        </>
      }
      isActive={isActive}
      onPress={onPress}
    />
  );
}

function ModelState({ selection }: { selection: ProviderSelectorProvider["modelSelection"] }) {
  const { t } = useTranslation();
  const { kind } = selection;
  // Only the `models` text reads the count, so 0 is a mere filler for the other kinds. One row
  // takes the singular key; 0 or 3 rows take the plural one.
  const count = kind === "models" ? selection.rows.length : 0;
  // A provider that is not installed arrives as an error too, but it gets its own text and no
  // warning triangle.
  const isMissing = kind === "error" && selection.isMissing;
  // Functions, so that only the text in use is translated. The keys must cover every kind of
  // selection, or the lookup by `kind` below fails to type-check.
  const texts = {
    models: () => t(count === 1 ? "modelSelector.modelCount" : "modelSelector.modelCountPlural", { count }),
    loading: () => t("modelSelector.loadingShort"),
    error: () => t(isMissing ? "settings.providers.statuses.notInstalled" : "modelSelector.error"),
  };
  return (
    <View style={styles.state}>
      {kind === "loading" && <SmallSpinner />}
      {kind === "error" && !isMissing && (
        <ThemedIcon icon={TriangleAlert} size={ICON_SIZE.sm} color={foregroundMuted} />
      )}
      <Text numberOfLines={1} style={styles.stateText}>
        {texts[kind]()}
      </Text>
    </View>
  );
}

/**
 * The scale is a transform, so the spinner is drawn smaller while its box keeps the full size in
 * the layout.
 */
export function SmallSpinner() {
  return (
    <View style={styles.spinner}>
      <LoadingSpinner size={ICON_SIZE.sm} />
    </View>
  );
}

interface ModelRowProps extends RowProps<"model"> {
  /** Whether this model is the current choice. */
  isSelected: boolean;
  /**
   * Handed over whole, because which of the handlers applies depends on how many profiles the
   * model has.
   */
  actions: ModelBrowserActions;
}

export function ModelBrowserRow({ item, serverId, isActive, isSelected, actions, onPress }: ModelRowProps) {
  const { row, isQualified, profiles } = item;
  // Hover is tracked on the view around both the row and the button. Were it tracked on the row
  // alone, moving the pointer onto the button could hide it again.
  const [isHovered, setHovered] = useState(false);
  // Where nothing can hover, the button would never be found.
  const canHover = useHasFinePointer();
  // The hook stands first because `||` skips its right side: behind `!canHover` it would run in
  // some renders and not in others, which breaks the rules of hooks.
  const isAlwaysShown = useIsCompactFormFactor() || !canHover;
  // When this is undefined, both the button and the room kept for it are left out.
  const action = resolveProfileAction(row, profiles, actions);
  // A qualified row names its provider, in the description and in what a screen reader says: label
  // "A" of provider "B" is read as "A, B".
  const description = isQualified ? buildProviderQualifiedDescription(row) : row.description;
  // The check mark's box is there even when empty, so choosing a model shifts nothing.
  // `actionRoom` keeps the row's own content from running under the button, which is positioned
  // absolutely. With `box-none` the layer around the button takes no presses, so those beside it
  // still reach the row.
  return (
    <View onPointerEnter={() => setHovered(true)} onPointerLeave={() => setHovered(false)}>
      <BrowserRow
        testID={`model-row-${row.provider}-${row.modelId}`}
        label={row.modelLabel}
        description={description}
        accessibilityLabel={isQualified ? `${row.modelLabel}, ${row.providerLabel}` : row.modelLabel}
        leading={<ModelProviderGlyph provider={row.provider} serverId={serverId} size={ICON_SIZE.sm} />}
        trailing={
          <>
            <View style={styles.check}>
              {isSelected && <ThemedIcon icon={Check} size={ICON_SIZE.sm} color={foregroundMuted} />}
            </View>
            {action && <View style={styles.actionRoom} />}
          </>
        }
        selected={isSelected}
        isActive={isActive}
        onPress={onPress}
      />
      {action && (
        // Beside the row rather than in it: pressing it chooses no model.
        <View pointerEvents="box-none" style={styles.action}>
          <ModelRowProfileAction
            row={row}
            action={action}
            count={profiles.length}
            isShown={isHovered || isAlwaysShown}
          />
        </View>
      )}
    </View>
  );
}

/**
 * `actionRoom` and `action` belong together: the room is 32 wide on narrow screens and 20 from
 * `md` up, and a button of another size needs other widths.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  heading: {
    flex: 1,
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[2],
    paddingLeft: spacing[3],
    paddingRight: spacing[3],
  },
  headingText: { flex: 1, color: colors.foregroundMuted, ...text.caption },
  state: { flexDirection: "row", alignItems: "center", gap: spacing[1], flexShrink: 1 },
  stateText: { flexShrink: 1, color: colors.foregroundMuted, ...text.caption },
  spinner: { transform: [{ scale: 0.7 }] },
  check: { width: 16, alignItems: "center" },
  actionRoom: { width: { xs: 32, md: 20 } },
  action: {
    position: "absolute",
    top: 0,
    bottom: 0,
    right: spacing[3],
    justifyContent: "center",
  },
}));

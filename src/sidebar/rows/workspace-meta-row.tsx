/*
 * Draws the second line of a workspace row from data and settings. WorkspaceMetaRow joins its
 * props with the look shared by the list, lets selectMetaRowItems decide what is shown and in
 * which order, and hands each item to MetaItem with a dot between neighbours. Most parts lie in a
 * RowFace, so presses on them reach the row's button; the pull request badge stands outside of
 * one, since it is pressed itself. When room runs short, the shrink factors in the styles decide
 * who loses it.
 */
import { Fragment, memo, type ComponentType } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { HostBadgeModel } from "@/host-runtime/hosts/host-appearance";
import type { WorkspaceLabelDefinition } from "@/protocol/workspace-records";
import type { CheckSummary } from "@/replica/checkout/check-summary";
import { CheckIndicator } from "@/ui/badges/check-indicator";
import { HOST_BADGE_ICON_SIZE, HostBadge } from "@/ui/badges/host-badge";
import { Folder, GitBranch, Globe } from "@/ui/icons";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { WORKSPACE_LABEL_CHIP_INSET, WorkspaceLabelChip } from "@/ui/workspace-labels/workspace-label-chip";
import { selectMetaRowItems, type SidebarPrHint, type WorkspaceMetaRowItem } from "./meta-row-items";
import { PrBadge } from "./pr-badge";
import { RowFace } from "./row-face";
import { useRowLook } from "./row-look";
import { rowStyles } from "./row-styles";
import type { WorkspaceServiceSummary } from "./service-summary";

/**
 * The component is memoized and these are compared by identity: a new labels array or badge object
 * on each render of the parent would draw the line again each time.
 */
interface Props {
  currentBranch: string | null;
  projectName: string | null;
  hostBadge: HostBadgeModel | undefined;
  prHint: SidebarPrHint | null;
  serviceSummary: WorkspaceServiceSummary | null;
  labels: readonly WorkspaceLabelDefinition[];
}

/** A row's second line; none at all when there is nothing to tell. */
export const WorkspaceMetaRow = memo(function WorkspaceMetaRow({ hostBadge, ...known }: Props) {
  // Throws outside of a RowLookProvider. A change of its value redraws the line even when the
  // props are the same.
  const { sidebarRowItems: visible, sidebarChecksDisplay: checksDisplay } = useRowLook();
  // The selection learns only whether there is a badge. Its "host" item carries no data, so the
  // badge itself is passed to MetaItem separately.
  const items = selectMetaRowItems({ ...known, hasHostBadge: hostBadge !== undefined, visible, checksDisplay });
  if (items.length === 0) return null;
  // The kind serves as key because the selection gives each kind at most once. An item thus keeps
  // its identity when another appears before it. The dot belongs to the item after it, so the
  // first has none.
  return (
    <View style={[styles.line, rowStyles.around]}>
      {items.map((item, index) => (
        <Fragment key={item.kind}>
          {index > 0 && (
            <RowFace>
              <Text style={styles.separator}>·</Text>
            </RowFace>
          )}
          <MetaItem item={item} hostBadge={hostBadge} isFirst={index === 0} />
        </Fragment>
      ))}
    </View>
  );
});

interface ItemProps {
  item: WorkspaceMetaRowItem;
  hostBadge: HostBadgeModel | undefined;
  /**
   * Matters to labels alone, which are pulled to the left when they begin the line.
   */
  isFirst: boolean;
}

function MetaItem({ item, hostBadge, isFirst }: ItemProps) {
  switch (item.kind) {
    case "branch":
      return <NamedItem icon={GitBranch} name={item.name} testID="sidebar-workspace-branch" />;
    case "project":
      return <NamedItem icon={Folder} name={item.name} testID="sidebar-workspace-project" />;
    case "host":
      // The check is for the type: a "host" item is selected only when the badge is defined.
      return (
        hostBadge && (
          <RowFace style={styles.host}>
            <HostBadge {...hostBadge} />
          </RowFace>
        )
      );
    case "changeRequest":
      return <PrBadge hint={item.hint} showsState />;
    case "checks":
      return <ChecksItem summary={item.summary} hasLabel={item.hasLabel} />;
    case "services":
      return <ServiceItem {...item.summary} />;
    case "labels":
      // The factor grows with the index: 1 for the first chip, 1e5 for the second, 1e10 for the
      // third. From the seventh on it stays at 1e30, so long lists don't run towards infinity and
      // those chips shrink together. Chips are keyed by name, so names must differ within a
      // workspace.
      return (
        <RowFace style={[styles.labels, isFirst && styles.leadingLabels]}>
          {item.labels.map(({ name, color }, index) => (
            // The last ones give way first, down to their colour, so that the others can be read.
            <View key={name} style={[styles.label, { flexShrink: GIVES_WAY_FIRST ** Math.min(index, 6) }]}>
              <WorkspaceLabelChip name={name} color={color} />
            </View>
          ))}
        </RowFace>
      );
  }
}

interface NamedItemProps {
  icon: ComponentType<{ size: number; color: string }>;
  name: string;
  testID: string;
}

/**
 * The name is cut to one line and may shrink, while the icon has the size of the host badge's, so
 * that they match side by side.
 */
function NamedItem({ icon, name, testID }: NamedItemProps) {
  return (
    <RowFace style={styles.item} testID={testID}>
      <ThemedIcon icon={icon} size={HOST_BADGE_ICON_SIZE} color={foregroundMuted} />
      <Text numberOfLines={1} style={styles.text}>
        {name}
      </Text>
    </RowFace>
  );
}

function ChecksItem({ summary, hasLabel }: { summary: CheckSummary; hasLabel: boolean }) {
  const { t } = useTranslation();
  // One value picks the test id, the translated text and the text's colour. The colour is looked
  // up by name, so "passed", "failed" and "running" in the styles can't be renamed on their own.
  const { state } = summary;
  return (
    <RowFace testID={`sidebar-workspace-checks-${state}`} style={styles.fixedItem}>
      <CheckIndicator {...summary} size={12} />
      {hasLabel && (
        <Text style={[styles.text, styles[state]]}>{t(`workspace.git.pr.checksSummary.${state}Label`)}</Text>
      )}
    </RowFace>
  );
}

/**
 * Health colours the icon and the name alike; the icon takes a function of the theme's colours,
 * the text a style, and both must be changed together.
 */
function ServiceItem({ name, isUnhealthy }: WorkspaceServiceSummary) {
  return (
    <RowFace testID={isUnhealthy ? "workspace-service-unhealthy" : "workspace-service"} style={styles.item}>
      <ThemedIcon
        icon={Globe}
        size={12}
        color={(colors) => (isUnhealthy ? colors.statusDanger : colors.statusSuccess)}
      />
      <Text numberOfLines={1} style={[styles.text, isUnhealthy ? styles.failed : styles.passed]}>
        {name}
      </Text>
    </RowFace>
  );
}

/**
 * A flex-shrink factor so large that an item gives up all its room before those with a smaller factor lose any. With
 * a merely larger one, the others would still shrink by a fraction of a pixel, and their texts would lose a letter.
 */
const GIVES_WAY_FIRST = 1e5;

/**
 * Shrinking goes in tiers: 1e10 for the host, 1e5 for the labels, 1 for names and 0 for checks and
 * dots. If host and labels are both 100 wide and 30 is lacking, the host gives up nearly all of it
 * and the labels about 0.0003. Once the host is down to its least width, the labels go on to 64,
 * and then the names shrink. A least width of 0 lets a name get narrower than its text.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  line: { flexDirection: "row", alignItems: "center", gap: spacing[1.5], minWidth: 0 },
  separator: { flexShrink: 0, color: colors.foregroundExtraMuted, ...text.caption },
  item: { flexDirection: "row", alignItems: "center", gap: 3, flexShrink: 1, minWidth: 0 },
  fixedItem: { flexDirection: "row", alignItems: "center", gap: 3, flexShrink: 0 },
  text: { flexShrink: 1, color: colors.foregroundMuted, ...text.caption },
  passed: { color: colors.statusSuccess },
  failed: { color: colors.statusDanger },
  running: { color: colors.statusWarning },
  // The host gives way first, down to its icon, then the labels. Only after them a name loses letters.
  host: { flexDirection: "row", flexShrink: GIVES_WAY_FIRST ** 2, minWidth: HOST_BADGE_ICON_SIZE },
  labels: { flexDirection: "row", gap: spacing[1], flexShrink: GIVES_WAY_FIRST, minWidth: 64, overflow: "hidden" },
  label: { flexDirection: "row", minWidth: WORKSPACE_LABEL_CHIP_INSET * 2 },
  // The text of the first chip stands where other lines begin.
  leadingLabels: { marginLeft: -WORKSPACE_LABEL_CHIP_INSET },
}));

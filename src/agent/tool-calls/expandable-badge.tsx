/*
 * Draws a row with an icon and one or two texts, and its details below while it is expanded. The
 * owner holds the expanded state: a press calls onToggle, and the row changes when isExpanded
 * comes back. Hover is kept here and, together with isExpanded, decides on the chevron and the
 * brighter texts; the file button shows on hover or focus. While the work runs, BadgeTexts lends
 * its drawing function to LabelShimmer, so that the light has the same texts as the row.
 * DetailArea wraps the details and keeps their wheel events from the conversation.
 */
import { memo, useRef, useState, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Pressable, Text, View, type HostInstance, type StyleProp, type ViewStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { isWeb } from "@/device/platform";
import { inlineDynamicStyle } from "@/ui/controls/inline-dynamic-style";
import { ChevronRight, FileSymlink, TriangleAlert } from "@/ui/icons";
import { PressHighlight } from "@/ui/press-highlight";
import { foreground, foregroundMuted, ThemedIcon, type IconColor } from "@/ui/themed-icon";
import { useDisableOuterSpacing } from "../outer-spacing";
import { useDetailWheelPropagationBlocker } from "./detail-wheel";
import { LabelShimmer } from "./label-shimmer";
import { getShimmerSeconds } from "./shimmer-metrics";
import type { ToolCallIcon } from "./tool-call-icon";

export interface ExpandableBadgeProps {
  label: string;
  /** Cut to the space that the label leaves. */
  secondaryLabel?: string;
  /**
   * Gives way to a warning sign on an error, and to the chevron while a row that can be toggled is
   * hovered or expanded.
   */
  icon?: ToolCallIcon;
  isExpanded?: boolean;
  /** Without it the row can't be pressed. */
  onToggle?: () => void;
  /**
   * Has an effect on the web alone: elsewhere no button is drawn for it.
   */
  onOpenFile?: () => void;
  /**
   * Tells of the pointer over the unfolded details, not over the row above them.
   */
  onDetailHoverChange?: (isHovered: boolean) => void;
  /** Called only while the row is expanded. */
  renderDetails?: () => ReactNode;
  /** The work still runs: a light wanders over the texts. */
  isLoading?: boolean;
  isError?: boolean;
  isLastInSequence?: boolean;
  disableOuterSpacing?: boolean;
  /**
   * Leaves out the border around header and details; the expanded header keeps its background.
   */
  borderlessWhenExpanded?: boolean;
  style?: StyleProp<ViewStyle>;
  testID?: string;
}

/** One line of what an agent does, which may unfold. Hand it functions that stay the same: only a new one redraws it. */
export const ExpandableBadge = memo(function ExpandableBadge({
  label,
  secondaryLabel,
  icon,
  isExpanded = false,
  onToggle,
  onOpenFile,
  onDetailHoverChange,
  renderDetails,
  isLoading = false,
  isError = false,
  isLastInSequence = false,
  disableOuterSpacing,
  borderlessWhenExpanded = false,
  style,
  testID,
}: ExpandableBadgeProps) {
  // Changes on the web alone, where a touch also counts as a pointer that enters. It is left out,
  // so that a tap doesn't light the row up as if a mouse rested on it.
  const [isHovered, setHovered] = useState(false);
  const hasSpacing = !useDisableOuterSpacing(disableOuterSpacing);
  const isActive = isHovered || isExpanded;
  // With a file button the toggle takes just the width of its content, and a hidden pressable
  // fills the header behind both, so that a press on the free space still toggles. That one is out
  // of the tab order and hidden from screen readers, which find a single toggle in PressHighlight.
  // Without a file button the toggle itself grows over the row.
  const hasFileButton = isWeb && onOpenFile !== undefined;
  // Header and details then form one frame: the header loses its lower round corners, and the
  // details leave out their top border, as the header's lower border already parts the two.
  const isFramed = isExpanded && !borderlessWhenExpanded;
  return (
    <View
      testID={testID}
      onPointerEnter={isWeb ? ({ nativeEvent }) => setHovered(nativeEvent.pointerType !== "touch") : undefined}
      onPointerLeave={isWeb ? () => setHovered(false) : undefined}
      style={[styles.badge, hasSpacing && (isLastInSequence ? styles.lastSpacing : styles.spacing), style]}
    >
      <View style={[styles.header, isExpanded && styles.expandedHeader, isFramed && styles.framedHeader]}>
        {/* A button can't hold another one, and yet the whole row is to be pressed. */}
        {hasFileButton && (
          <Pressable
            aria-hidden
            tabIndex={-1}
            disabled={!onToggle}
            onPress={onToggle}
            style={StyleSheet.absoluteFillObject}
          />
        )}
        <PressHighlight
          disabled={!onToggle}
          onPress={onToggle}
          accessibilityRole={onToggle && "button"}
          aria-expanded={onToggle && isExpanded}
          style={[styles.toggle, !hasFileButton && styles.rest]}
          highlightStyle={styles.pressed}
        >
          <View style={styles.iconSlot}>
            {onToggle && isActive ? (
              <View style={isExpanded ? styles.openChevron : styles.chevron}>
                <ThemedIcon icon={ChevronRight} size={12} color={foreground} />
              </View>
            ) : (
              <BadgeIcon icon={icon} isError={isError} isActive={isActive} />
            )}
          </View>
          <BadgeTexts label={label} secondaryLabel={secondaryLabel} isActive={isActive} isLoading={isLoading} />
        </PressHighlight>
        {hasFileButton && <OpenFileButton isVisible={isHovered} onPress={onOpenFile} />}
      </View>
      {isExpanded && renderDetails && (
        <DetailArea isFramed={isFramed} onHoverChange={onDetailHoverChange}>
          {renderDetails()}
        </DetailArea>
      )}
    </View>
  );
});

const destructive: IconColor = (colors) => colors.statusDanger;
/**
 * Another entry of the theme than the imported foregroundMuted, which colours the file button.
 */
const mutedForeground: IconColor = (colors) => colors.mutedForeground;

function BadgeIcon({ icon, isError, isActive }: { icon?: ToolCallIcon; isError: boolean; isActive: boolean }) {
  const { t } = useTranslation();
  // An error wins over the call's own icon, and the sign has a label because nothing else in the
  // row tells a screen reader of the failure.
  if (isError)
    return (
      <View role="img" aria-label={t("toolCallDetails.error")} style={styles.errorIcon}>
        <ThemedIcon icon={TriangleAlert} size={12} color={destructive} />
      </View>
    );
  // Without an icon the slot around it stays empty but keeps its width of 22, so that the labels
  // of neighbouring rows start at the same place.
  return icon && <ThemedIcon icon={icon} size={12} color={isActive ? foreground : mutedForeground} />;
}

interface BadgeTextsProps {
  label: string;
  secondaryLabel?: string;
  isActive: boolean;
  isLoading: boolean;
}

function BadgeTexts({ label, secondaryLabel, isActive, isLoading }: BadgeTextsProps) {
  // Called without a colour for the row's own texts and with one for the light's copy. Sharing the
  // styles keeps the letters of both in the same places; a change of size or spacing made for one
  // alone would pull them apart.
  const renderTexts = (color?: string) => {
    // Stands last in the style lists, so that it beats the muted and active colours. The opacity
    // of 1 undoes the 0.72 of a loading label, which would otherwise dim the light too.
    const ink = color && inlineDynamicStyle({ color, opacity: 1 });
    return (
      <>
        <Text
          numberOfLines={1}
          style={[
            styles.label,
            secondaryLabel !== undefined && styles.wholeLabel,
            isActive && styles.active,
            isLoading && styles.loading,
            ink,
          ]}
        >
          {label}
        </Text>
        {secondaryLabel !== undefined && (
          <Text numberOfLines={1} style={[styles.secondaryLabel, isActive && styles.active, ink]}>
            {secondaryLabel}
          </Text>
        )}
      </>
    );
  };
  // The light comes after the texts and lies over them. Its time for one crossing is worked out
  // from both labels.
  return (
    <View style={styles.texts}>
      {renderTexts()}
      {isLoading && <LabelShimmer seconds={getShimmerSeconds(label, secondaryLabel)} renderTexts={renderTexts} />}
    </View>
  );
}

/** Keeps its place while it is not seen, so that no text moves under the pointer and the keyboard finds it. */
function OpenFileButton({ isVisible, onPress }: { isVisible: boolean; onPress: () => void }) {
  const { t } = useTranslation();
  const [isFocused, setFocused] = useState(false);
  // Focus counts too, since the keyboard can reach the button without any hover. While unseen it
  // takes no pointer events, so that a press on its place reaches the toggle behind it.
  const isSeen = isVisible || isFocused;
  return (
    <Pressable
      testID="tool-call-open-file"
      accessibilityRole="button"
      accessibilityLabel={t("message.actions.openFile")}
      hitSlop={6}
      onPress={onPress}
      onFocus={() => setFocused(true)}
      onBlur={() => setFocused(false)}
      style={[styles.openFile, !isSeen && styles.unseen]}
    >
      {({ hovered }: { hovered?: boolean }) =>
        isSeen && <ThemedIcon icon={FileSymlink} size={14} color={hovered ? foreground : foregroundMuted} />
      }
    </Pressable>
  );
}

interface DetailAreaProps {
  isFramed: boolean;
  onHoverChange?: (isHovered: boolean) => void;
  children: ReactNode;
}

/**
 * Mounted only while the row is expanded, so the wheel listener comes and goes with the details.
 */
function DetailArea({ isFramed, onHoverChange, children }: DetailAreaProps) {
  // Handed to the blocker, which on the web listens on this element and ends its search for
  // something that scrolls here.
  const area = useRef<HostInstance>(null);
  useDetailWheelPropagationBlocker(area);
  return (
    <View
      ref={area}
      onPointerEnter={() => onHoverChange?.(true)}
      onPointerLeave={() => onHoverChange?.(false)}
      style={[styles.details, isFramed && styles.framedDetails]}
    >
      {children}
    </View>
  );
}

/**
 * Several sizes hang together. The margin of -13 is made up for by the header's border of 1, its
 * padding of 7 and the 5 that a 12 wide icon leaves on each side of its 22 wide slot. On the
 * smallest screens the toggle's 42 and the two borders give a height of 44. The border is there
 * but transparent while unframed, so that nothing moves when the frame appears.
 */
const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  // Its icon stands in line with the texts of the column.
  badge: { marginHorizontal: -13 },
  spacing: { marginBottom: spacing[1] },
  lastSpacing: { marginBottom: spacing[4] },
  header: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[2],
    paddingHorizontal: 7,
    paddingVertical: { xs: 0, md: 2 },
    borderWidth: 1,
    borderColor: "transparent",
    borderRadius: borderRadius.lg,
  },
  toggle: {
    flexDirection: "row",
    alignItems: "center",
    flexShrink: 1,
    minWidth: 0,
    // With the header's border, room for a finger.
    minHeight: { xs: 42, md: 22 },
    gap: spacing[1],
    borderRadius: borderRadius.md,
  },
  rest: { flexGrow: 1, alignSelf: "stretch" },
  expandedHeader: { backgroundColor: colors.surface1 },
  framedHeader: { borderColor: colors.border, borderBottomLeftRadius: 0, borderBottomRightRadius: 0 },
  pressed: { opacity: 0.9 },
  iconSlot: { width: 22, height: 22, alignItems: "center", justifyContent: "center" },
  chevron: { transform: [{ scale: 1.3 }] },
  openChevron: { transform: [{ scale: 1.3 }, { rotate: "90deg" }] },
  errorIcon: { opacity: 0.8 },
  texts: { flexDirection: "row", flexShrink: 1, minWidth: 0, gap: spacing[2], overflow: "hidden" },
  label: { flexShrink: 1, ...text.body, color: colors.foregroundMuted },
  wholeLabel: { flexShrink: 0 },
  secondaryLabel: { flexShrink: 1, minWidth: 0, ...text.body, color: colors.foregroundMuted },
  active: { color: colors.foreground },
  loading: { color: colors.foreground, opacity: 0.72 },
  openFile: { width: 14, height: 14 },
  unseen: { pointerEvents: "none" },
  details: {
    overflow: "hidden",
    borderBottomLeftRadius: borderRadius.lg,
    borderBottomRightRadius: borderRadius.lg,
    _web: { cursor: "auto", userSelect: "text" },
  },
  framedDetails: { borderWidth: 1, borderTopWidth: 0, borderColor: colors.border },
}));

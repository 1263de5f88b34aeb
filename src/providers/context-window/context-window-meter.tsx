/*
 * Turns an agent's token counts into a small ring with an optional percentage, and opens a tooltip
 * with the details from it. The meter first works out the ring's measures and the share in use;
 * that share decides between the live ring, an empty one that keeps the place, and nothing. The
 * live ring and its tooltip share one rounded number for their texts, while the ring itself is
 * drawn from the exact one. The tooltip's content asks for the provider's usage when it mounts.
 */
import { useEffect } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import Svg, { Circle } from "react-native-svg";
import { formatTokenCount } from "@/base/format-token-count";
import { Tooltip, TooltipContent, TooltipTrigger } from "@/ui/overlays/tooltip";
import { ProviderUsageTooltipSection } from "../usage/provider-usage-tooltip-section";
import { clampPct } from "../usage/usage-figures";
import { useProviderUsage } from "../usage/use-provider-usage";
import {
  formatSessionCost,
  getMeterGeometry,
  getMeterTone,
  getUsagePercentage,
  type MeterGeometry,
} from "./meter-values";

interface Props {
  /** What the agent's context window holds, and what is in it. Null while that is not known. */
  maxTokens: number | null;
  /**
   * May be more than maxTokens: 250,000 of 200,000 reads as 125%.
   */
  usedTokens: number | null;
  /** Of the session so far. */
  totalCostUsd?: number | null;
  /**
   * Also shrinks the ring to 12, whatever glyphSize says.
   */
  showPercentage?: boolean;
  /** Whose plan with the agent's provider the tooltip shows. */
  serverId: string | null;
  /**
   * Picks the active provider in the usage section. The usage itself is asked for by serverId
   * alone.
   */
  provider: string | null;
  /** Keeps the ring's place as long as nothing is known. */
  pending?: boolean;
  /**
   * Width and height of the ring when it stands without a percentage; 14 if left out.
   */
  glyphSize?: number;
}

/** How full an agent's context window is. */
export function ContextWindowMeter(props: Props) {
  const { maxTokens, usedTokens, showPercentage = false, pending = false, glyphSize } = props;
  // Worked out before the share is known, so that the empty ring and the live one are the same
  // size and nothing shifts when the numbers arrive.
  const geometry = getMeterGeometry(showPercentage, glyphSize);
  const percentage = getUsagePercentage(maxTokens, usedTokens);
  // Compared with null and not for truth, as 0 per cent is a known value and gets a live meter.
  if (percentage !== null) return <LiveMeter {...props} geometry={geometry} percentage={percentage} />;
  // Numbers that make no share, such as a maximum of 0, end here just as missing ones do.
  if (!pending) return null;
  return (
    <View style={showPercentage ? styles.labelled : styles.square}>
      <Ring geometry={geometry} />
      {showPercentage && <View style={styles.placeholder} />}
    </View>
  );
}

function LiveMeter({ percentage, geometry, ...props }: Props & { percentage: number; geometry: MeterGeometry }) {
  const { t } = useTranslation();
  // For the texts alone. 180,001 of 200,000 is written as 90% here, but the ring gets 90.0005 and
  // with it the danger tone.
  const shown = Math.round(percentage);
  return (
    <Tooltip delayDuration={0} enabledOnMobile>
      <TooltipTrigger
        testID="context-window-meter"
        role="img"
        aria-label={t("contextWindow.accessibility", { percentage: shown })}
        hitSlop={8}
        style={props.showPercentage ? styles.labelled : styles.square}
      >
        <Ring geometry={geometry} percentage={percentage} />
        {props.showPercentage && <Text style={styles.percentage}>{shown}%</Text>}
      </TooltipTrigger>
      <TooltipContent side="top" align="center" offset={8}>
        <MeterDetails {...props} shown={shown} />
      </TooltipContent>
    </Tooltip>
  );
}

/**
 * Without a percentage it draws the track alone, which serves as the placeholder.
 */
function Ring({ geometry, percentage }: { geometry: MeterGeometry; percentage?: number }) {
  const { colors } = useUnistyles().theme;
  // At a size of 14 the centre is 7 and the radius 6, so a stroke of 2 just reaches the edge
  // without being cut. The circumference is then about 37.7; at 25 per cent the dash is shifted by
  // about 28.3, which leaves 9.4 of it to see.
  const { svgSize, center, radius, strokeWidth, circumference } = geometry;
  // Shared by both circles, so that the arc lies exactly on its track.
  const circle = { cx: center, cy: center, r: radius, strokeWidth, fill: "none" };
  const tones = { calm: colors.foregroundMuted, warning: colors.statusDotWarning, danger: colors.destructive };
  return (
    <Svg width={svgSize} height={svgSize} viewBox={`0 0 ${svgSize} ${svgSize}`}>
      <Circle {...circle} stroke={colors.surface3} />
      {percentage !== undefined && (
        <Circle
          {...circle}
          stroke={tones[getMeterTone(percentage)]}
          strokeLinecap="round"
          strokeDasharray={[circumference]}
          strokeDashoffset={circumference * (1 - clampPct(percentage) / 100)}
          // From the top, clockwise.
          transform={`rotate(-90 ${center} ${center})`}
        />
      )}
    </Svg>
  );
}

/** Is there only while the tooltip is open, so that a closed one asks nothing of the host. */
function MeterDetails({
  maxTokens,
  usedTokens,
  totalCostUsd,
  serverId,
  provider,
  shown,
}: Pick<Props, "maxTokens" | "usedTokens" | "totalCostUsd" | "serverId" | "provider"> & { shown: number }) {
  const { t } = useTranslation();
  // The effect below depends on refresh: should its identity change while the tooltip is open, the
  // usage is asked for again.
  const { view, refresh } = useProviderUsage(serverId);
  useEffect(() => {
    // What goes wrong is in the view.
    refresh().catch(() => {});
  }, [refresh]);
  // Null for a cost that is missing, zero or negative, and its line is then left out.
  const cost = formatSessionCost(totalCostUsd);
  // The zeros are there for the nullable types: a live meter exists only once both counts are
  // known.
  const tokens = { used: formatTokenCount(usedTokens ?? 0), max: formatTokenCount(maxTokens ?? 0) };
  return (
    <View style={styles.details}>
      <Text style={styles.line}>{t("contextWindow.title")}</Text>
      <Text style={styles.line}>{t("contextWindow.used", { percentage: shown })}</Text>
      <Text style={styles.muted}>{t("contextWindow.tokens", tokens)}</Text>
      {cost && <Text style={styles.muted}>{t("contextWindow.sessionCost", { cost })}</Text>}
      <ProviderUsageTooltipSection view={view} activeProviderId={provider} />
    </View>
  );
}

/**
 * Shared by both layouts, so the meter's height is the same with and without the percentage.
 */
const slotSize = 28;

/**
 * On the web the square's invisible margin makes 28 by 28 into a target 36 wide and 44 high.
 */
const styles = StyleSheet.create(({ colors, spacing, text, fontSize, borderRadius }) => ({
  square: {
    width: slotSize,
    height: slotSize,
    borderRadius: borderRadius.full,
    alignItems: "center",
    justifyContent: "center",
    // Room for a finger, which a page leaves around nothing by itself.
    _web: { _before: { content: '""', position: "absolute", top: -8, bottom: -8, left: -4, right: -4 } },
  },
  labelled: {
    height: slotSize,
    borderRadius: borderRadius.full,
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "center",
    gap: spacing[1.5],
    paddingHorizontal: spacing[1.5],
  },
  percentage: { ...text.body, color: colors.foregroundMuted },
  placeholder: {
    width: 22,
    height: fontSize.base,
    borderRadius: borderRadius.full,
    backgroundColor: colors.surface3,
  },
  details: { minWidth: 200 },
  line: { ...text.body, color: colors.popoverForeground },
  muted: { ...text.caption, color: colors.foregroundMuted },
}));

import { memo, useEffect, useRef, useState } from "react";
import { Pressable, Text, View, type StyleProp, type TextStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { formatDuration, formatMessageTimestamp } from "@/base/time-text";
import { isWeb } from "@/device/platform";
import { SyncedLoader } from "@/ui/synced-loader/synced-loader";
import { useThemeWhileActive } from "@/ui/theme/use-theme-while-active";
import { AssistantForkMenu, type AssistantForkTarget } from "./assistant-fork-menu";
import { STREAM_METADATA_FONT_SIZE } from "./stream-metadata";
import { TurnCopyButton } from "./turn-copy-button";

const END_SHOWN_MS = 3000;
const LOADER_SIZE = 14;

interface Props {
  /** The whole answer as markdown. Absent while the agent is at work on it. */
  getContent?: () => string;
  /** Since when the agent is at work; null while that is unknown, and absent when it isn't. */
  startedAt?: Date | null;
  /** False while it is out of sight. */
  active?: boolean;
  completedAt?: Date;
  durationMs?: number | null;
  /** The agent was stopped before it was done. */
  wasStopped?: boolean | undefined;
  /** Absent where the conversation can't go on from this answer. */
  onFork?: (target: AssistantForkTarget) => Promise<unknown>;
  onMenuOpenChange?: (isOpen: boolean) => void;
}

/**
 * Below an answer: what can be done with it, and how long it took. The answer that an agent is at work on has the same
 * one, so that an open menu stays when that has ended.
 */
export const AssistantTurnFooter = memo(function AssistantTurnFooter({
  getContent,
  startedAt,
  active = true,
  completedAt,
  durationMs,
  wasStopped = false,
  onFork,
  onMenuOpenChange,
}: Props) {
  const duration = durationMs == null ? "" : describeDuration(durationMs, wasStopped);
  const end = completedAt ? formatMessageTimestamp(completedAt) : "";
  return (
    <View style={getContent ? styles.footer : styles.working}>
      {getContent ? (
        <TurnCopyButton getContent={getContent} containerStyle={styles.copy} />
      ) : (
        <View style={styles.loader}>{startedAt !== undefined && <Loader />}</View>
      )}
      {onFork && <AssistantForkMenu onFork={onFork} onOpenChange={onMenuOpenChange} />}
      {startedAt && (
        <LiveElapsed startedAt={startedAt} active={active} style={styles.elapsed} testID="turn-working-elapsed" />
      )}
      {(duration || end) !== "" && <TurnTime duration={duration} end={end} />}
    </View>
  );
});

function describeDuration(durationMs: number, wasStopped: boolean): string {
  const time = formatDuration(durationMs);
  if (!wasStopped) return `Worked for ${time}`;
  return durationMs < 1000 ? "Stopped" : `Stopped after ${time}`;
}

function Loader() {
  return <SyncedLoader size={LOADER_SIZE} color={useThemeWhileActive().colors.foreground} />;
}

/** How long it took and, while the pointer is on it or for a moment after a tap, when it ended. */
function TurnTime({ duration, end }: { duration: string; end: string }) {
  const [isEndShown, setEndShown] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);

  const label = duration || end;
  const isSwappable = duration !== "" && end !== "";
  const tap = () => {
    clearTimeout(timer.current);
    setEndShown(!isEndShown);
    timer.current = setTimeout(() => setEndShown(false), END_SHOWN_MS);
  };
  const show = isWeb ? () => setEndShown(true) : undefined;
  const hide = isWeb ? () => setEndShown(false) : undefined;
  return (
    <Pressable
      accessibilityRole={isSwappable ? "button" : undefined}
      accessibilityLabel={isSwappable ? `${duration}, ended ${end}` : label}
      tabIndex={isSwappable ? 0 : -1}
      onPress={isSwappable && !isWeb ? tap : undefined}
      style={styles.slot}
      onHoverIn={show}
      onHoverOut={hide}
      onFocus={show}
      onBlur={hide}
    >
      {/* As wide as the longer text, whichever is seen. */}
      <Text aria-hidden style={[styles.time, styles.sizing]}>
        {end.length > label.length ? end : label}
      </Text>
      <Text numberOfLines={1} style={[styles.time, styles.seen]}>
        {isSwappable && isEndShown ? end : label}
      </Text>
    </Pressable>
  );
}

interface LiveElapsedProps {
  startedAt: Date;
  /** False while it is out of sight: then it stands still. */
  active?: boolean;
  style?: StyleProp<TextStyle>;
  testID?: string;
}

/** How long something has been going on. */
export const LiveElapsed = memo(function LiveElapsed({ startedAt, active = true, style, testID }: LiveElapsedProps) {
  const start = startedAt.getTime();
  const [elapsed, setElapsed] = useState(() => getElapsed(start));
  useEffect(() => {
    if (!active) return;
    const tick = () => setElapsed(getElapsed(start));
    tick();
    const timer = setInterval(tick, 1000);
    return () => clearInterval(timer);
  }, [active, start]);
  return (
    <Text testID={testID} style={style}>
      {formatDuration(elapsed)}
    </Text>
  );
});

function getElapsed(start: number): number {
  return Math.max(0, Date.now() - start);
}

const styles = StyleSheet.create(({ borderRadius, colors, spacing }) => ({
  // Fingers need more room between two buttons than a pointer.
  footer: { flexDirection: "row", alignItems: "center", gap: { xs: 22, md: spacing[2] } },
  working: { flexDirection: "row", alignItems: "center", gap: spacing[3], height: 24, marginLeft: -2 },
  // Keeps its place when the agent is done, since an open menu stands beside it.
  loader: { width: LOADER_SIZE },
  copy: { alignSelf: "center", padding: spacing[1], paddingTop: spacing[1], marginTop: 0, marginLeft: -spacing[1] },
  slot: { borderRadius: borderRadius.base },
  time: { color: colors.foregroundMuted, fontSize: STREAM_METADATA_FONT_SIZE },
  elapsed: { color: colors.foregroundMuted, fontSize: STREAM_METADATA_FONT_SIZE, fontVariant: ["tabular-nums"] },
  sizing: { opacity: 0 },
  seen: { position: "absolute", top: 0, left: 0 },
}));

import { memo, useEffect, useRef, useState } from "react";
import { Pressable, Text, View, type StyleProp, type TextStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { formatDuration, formatMessageTimestamp } from "@/base/time-text";
import { isWeb } from "@/device/platform";
import { AssistantForkMenu, type AssistantForkTarget } from "./assistant-fork-menu";
import { STREAM_METADATA_FONT_SIZE } from "./stream-metadata";
import { TurnCopyButton } from "./turn-copy-button";

const END_SHOWN_MS = 3000;

interface Props {
  /** The whole answer as markdown. */
  getContent: () => string;
  completedAt?: Date;
  durationMs?: number | null;
  /** The agent was stopped before it was done. */
  wasStopped?: boolean | undefined;
  /** Absent where the conversation can't go on from this answer. */
  onFork?: (target: AssistantForkTarget) => Promise<unknown>;
}

/** Below an answer: what can be done with it, and how long it took. */
export const AssistantTurnFooter = memo(function AssistantTurnFooter({
  getContent,
  completedAt,
  durationMs,
  wasStopped = false,
  onFork,
}: Props) {
  const duration =
    durationMs == null ? "" : `${wasStopped ? "Stopped after" : "Worked for"} ${formatDuration(durationMs)}`;
  const end = completedAt ? formatMessageTimestamp(completedAt) : "";
  return (
    <View style={styles.footer}>
      <TurnCopyButton getContent={getContent} containerStyle={styles.copy} />
      {onFork && <AssistantForkMenu onFork={onFork} />}
      {(duration || end) && <TurnTime duration={duration} end={end} />}
    </View>
  );
});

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
  copy: { alignSelf: "center", padding: spacing[1], paddingTop: spacing[1], marginTop: 0, marginLeft: -spacing[1] },
  slot: { borderRadius: borderRadius.base },
  time: { color: colors.foregroundMuted, fontSize: STREAM_METADATA_FONT_SIZE },
  sizing: { opacity: 0 },
  seen: { position: "absolute", top: 0, left: 0 },
}));

/*
 * Draws a round arrow over the bottom of a conversation while the reader is away from the end, or
 * while the session knows of newer rows than it holds. A press just scrolls if the newest row is
 * already held. Otherwise it hands the fetch, the scroll and the error callback to
 * `returnToTimelineTail`.
 */
import { useTranslation } from "react-i18next";
import { Pressable, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { planTimelineTailFetch } from "@/session/timeline/timeline-fetch-plans";
import { useSessionStore } from "@/session/use-session-store";
import { inlineDynamicStyle } from "@/ui/controls/inline-dynamic-style";
import { keepsFocus } from "@/ui/controls/keeps-focus";
import { ChevronDown } from "@/ui/icons";
import { useReturnToField } from "@/ui/keyboard/use-return-to-field";
import { floatingLook } from "@/ui/overlays/floating-look";
import { foreground, ThemedIcon } from "@/ui/themed-icon";
import { returnToTimelineTail } from "../pagination/return-to-timeline-tail";

interface Props {
  serverId: string;
  agentId: string;
  isNearBottom: boolean;
  /** How far up other things at the bottom reach. */
  clearance: number;
  scrollToBottom: () => void;
  /** The newest messages could not be fetched. */
  onError: () => void;
}

/**
 * Half of it is the radius, which makes the button a circle: 48 wide with corners of 24.
 */
const SIZE = 48;
/**
 * The arrow keeps this distance when little or nothing covers the bottom: a clearance of 0 puts it
 * at 16, one of 80 at 80.
 */
const LEAST_CLEARANCE = 16;

/** Leads back to the newest row. Shown when that is out of sight. */
export function ScrollToBottomButton({ serverId, agentId, isNearBottom, clearance, scrollToBottom, onError }: Props) {
  const { t } = useTranslation();
  // A session or agent that is not there counts as having nothing newer.
  const hasNewer = useSessionStore(
    ({ sessions }) => sessions.get(serverId)?.agentTimelineHasNewer.get(agentId) === true,
  );
  // Being near the bottom is not enough to hide the arrow: with newer rows still to fetch, the
  // bottom is only the end of what is held. Hooks have to stay above this return.
  if (isNearBottom && !hasNewer) return null;
  const fetchTail = () => getHostRuntimeStore().fetchAgentTimeline(serverId, agentId, planTimelineTailFetch());
  return (
    <View
      pointerEvents="box-none"
      style={[styles.layer, inlineDynamicStyle({ bottom: Math.max(LEAST_CLEARANCE, clearance) })]}
    >
      <RoundArrow
        label={t("agentStream.scrollToBottom")}
        onPress={() =>
          hasNewer ? void returnToTimelineTail({ fetchTail, scrollToBottom, onError }) : scrollToBottom()
        }
      />
    </View>
  );
}

function RoundArrow({ label, onPress }: { label: string; onPress: () => void }) {
  const setUsed = useReturnToField();
  return (
    <Pressable
      {...keepsFocus}
      role="button"
      aria-label={label}
      onPress={() => {
        // Noted before `onPress`, since scrolling to the end may take this button away.
        setUsed(true);
        onPress();
      }}
      style={[floatingLook.surface, styles.button]}
    >
      <ThemedIcon icon={ChevronDown} size={24} color={foreground} />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  layer: { position: "absolute", left: 0, right: 0, alignItems: "center" },
  button: {
    width: SIZE,
    height: SIZE,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: SIZE / 2,
  },
});

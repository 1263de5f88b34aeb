/*
 * Draws a window of ticks beside the conversation, one for each prompt, and leads to the prompt
 * that is chosen by pointer or keys. The window is centred on the prompt being read until someone
 * points, turns the wheel or presses a key; then it is held in state until the pointer or the
 * focus leaves. Positions in the list serve for pointing and drawing, while sequence numbers
 * identify the active prompt and are what a jump hands out.
 */
import { useState, type KeyboardEvent, type MouseEvent, type WheelEvent } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useStore, type StoreApi } from "zustand";
import { inlineDynamicStyle } from "@/ui/controls/inline-dynamic-style";
import { floatingLook } from "@/ui/overlays/floating-look";
import { promptTickMagnification, resolveActivePromptSeq } from "./active-prompt";
import type { TimelinePrompt } from "./use-prompt-index";

interface Props {
  /**
   * Must rise by seq, since the active prompt is the last one not above the reading place: with 4,
   * 9 and 15, reading at 12 gives 9.
   */
  prompts: readonly TimelinePrompt[];
  /** Where in the timeline the person reads. */
  reading: StoreApi<{ seq: number | null }>;
  onJumpToPrompt: (seq: number) => void;
}

/** The height of a tick with its surroundings. */
const STEP = 10;
/** Of long conversations the rail shows those that are near. */
const MOST_TICKS = 40;
/**
 * The width at rest. Magnification at most doubles it, which is why a slot is twice as wide: 16
 * under the pointer, 14 one tick away, 10 two away.
 */
const TICK_WIDTH = 8;
/** So many ticks pass with each turn of the wheel. */
const WHEEL_STEP = 3;

/** Beside a conversation, a tick for each thing that the person has said. */
export function ChatOutlineRail({ prompts, reading, onJumpToPrompt }: Props) {
  const { t } = useTranslation();
  // The selector returns the prompt and not the reading place, so scrolling within one prompt does
  // not draw the rail again.
  const active = useStore(reading, ({ seq }) => resolveActivePromptSeq(prompts, seq));
  /** The prompt under the pointer, or chosen with the keys. */
  const [pointed, setPointed] = useState<number | null>(null);
  // Null lets the window follow the reading place; a number holds it there.
  const [first, setFirst] = useState<number | null>(null);
  // Has to stay below the hooks, which must run in the same order on every render, also while the
  // list is still short.
  if (prompts.length < 2) return null;

  const activeIndex = prompts.findIndex(({ seq }) => seq === active);
  // With 60 prompts the start lies between 0 and 20. With fewer than 40 the upper bound is
  // negative, and the outer maximum makes it 0.
  const clampFirst = (index: number) => Math.max(0, Math.min(index, prompts.length - MOST_TICKS));
  // Reading prompt 30 of 60 shows 10 to 49. With no active prompt the end of the list counts
  // instead, which gives 20.
  const from = first ?? clampFirst((activeIndex < 0 ? prompts.length : activeIndex) - MOST_TICKS / 2);
  const shown = prompts.slice(from, from + MOST_TICKS);
  const preview = pointed === null ? undefined : prompts[pointed];

  const point = (index: number) => {
    const next = Math.max(0, Math.min(index, prompts.length - 1));
    // The window moves just far enough to hold the choice. Of 100 prompts with the window at 20,
    // choosing 30 leaves it, 60 moves it to 21, and 15 moves it to 15.
    setPointed(next);
    // While someone looks around in it, the rail stays where it is, and follows only to what they choose.
    setFirst(clampFirst(next < from ? next : Math.max(from, next - MOST_TICKS + 1)));
  };
  const leave = () => {
    setPointed(null);
    setFirst(null);
  };
  const jump = (index: number | null) => {
    const prompt = index === null ? undefined : prompts[index];
    if (prompt) onJumpToPrompt(prompt.seq);
  };
  const pressKey = (event: KeyboardEvent) => {
    // Keys go on from the pointed prompt, else from the one being read, else from the last. Enter
    // without any pointing therefore jumps to the prompt being read.
    const start = pointed ?? (activeIndex < 0 ? prompts.length - 1 : activeIndex);
    const steps: Record<string, number> = { ArrowUp: -1, ArrowDown: 1, PageUp: -10, PageDown: 10 };
    const step = steps[event.key];
    if (step !== undefined) point(start + step);
    else if (event.key === "Home") point(0);
    else if (event.key === "End") point(prompts.length - 1);
    else if (event.key === "Enter" || event.key === " ") jump(start);
    else return;
    // Reached only for the keys handled above, so that they do not scroll the page too; others,
    // such as Tab, keep their usual effect.
    event.preventDefault();
  };
  // Counts ticks from the top of the rail, not of the list, so callers add the window's start: 35
  // pixels down is 3. It needs the element that holds the handler, as the target itself may be a
  // single tick.
  const findPlace = ({ currentTarget, clientY }: Pick<MouseEvent, "currentTarget" | "clientY">) =>
    Math.floor((clientY - currentTarget.getBoundingClientRect().top) / STEP);
  const turnWheel = (event: WheelEvent) => {
    // Only the direction counts, so a small and a large delta both move three ticks.
    const next = clampFirst(from + Math.sign(event.deltaY) * WHEEL_STEP);
    setFirst(next);
    // Another prompt has come under the pointer, though that stands still.
    setPointed(next + findPlace(event));
  };
  return (
    <View style={styles.rail}>
      <div
        role="slider"
        tabIndex={0}
        aria-label={t("settings.appearance.chatOutline.title")}
        aria-orientation="vertical"
        aria-valuemin={1}
        aria-valuemax={prompts.length}
        aria-valuenow={(pointed ?? Math.max(0, activeIndex)) + 1}
        aria-valuetext={(preview ?? prompts[activeIndex])?.preview}
        onKeyDown={pressKey}
        onBlur={leave}
        onMouseMove={(event) => point(from + findPlace(event))}
        onMouseLeave={leave}
        onWheel={turnWheel}
        onClick={() => jump(pointed)}
        style={ticksStyle}
      >
        {shown.map(({ seq }, index) => (
          <View key={seq} style={styles.slot}>
            <View
              style={[
                styles.tick,
                seq === active && styles.active,
                inlineDynamicStyle({
                  width: TICK_WIDTH * (1 + (pointed === null ? 0 : promptTickMagnification(from + index - pointed))),
                }),
              ]}
            />
          </View>
        ))}
      </div>
      {preview && (
        <View
          style={[floatingLook.surface, styles.preview, inlineDynamicStyle({ top: (pointed! - from) * STEP - 12 })]}
        >
          <Text numberOfLines={2} style={styles.text}>
            {preview.preview}
          </Text>
        </View>
      )}
    </View>
  );
}

/**
 * Padding is at the sides only: places are measured from the element's top edge, and padding there
 * would shift every tick against the pointer.
 */
const ticksStyle = { cursor: "pointer", paddingInline: 4, borderRadius: 6, outlineOffset: -2 };

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  // Its middle stands in the middle of the conversation.
  rail: { position: "absolute", left: 0, top: "50%", transform: [{ translateY: "-50%" }] },
  slot: { height: STEP, width: 2 * TICK_WIDTH, justifyContent: "center" },
  tick: { height: 2, borderRadius: 1, backgroundColor: colors.foregroundMuted, opacity: 0.5 },
  active: { backgroundColor: colors.foreground, opacity: 1 },
  preview: {
    position: "absolute",
    left: "100%",
    width: 320,
    paddingHorizontal: spacing[3],
    paddingVertical: spacing[2],
    pointerEvents: "none",
  },
  text: { color: colors.foreground, ...text.body },
}));

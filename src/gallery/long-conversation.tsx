/*
 * Runs a generated conversation through the real stream strategy, to try scrolling while content
 * changes above, below and inside the rows. A small store holds the settled rows and the text
 * being spoken; the page subscribes to the rows, and only the live row reads the text. Rows are
 * numbered, and the number decides a row's words, its kind and which extras it carries. The page
 * cuts the settled rows into a virtualized and a mounted part and gives them to the strategy,
 * which calls back for older pages, the reading position and nearness to the end.
 */
import { memo, useEffect, useRef, useState, useSyncExternalStore } from "react";
import { Text, useWindowDimensions, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { findMountedWindowStart, DEFAULT_MOUNTED_RECENT_STREAM_ITEMS } from "@/agent/stream/strategy/mounted-window";
import { resolveStreamRenderStrategy } from "@/agent/stream/strategy/resolve-stream-render-strategy";
import type { StreamViewportHandle } from "@/agent/stream/strategy/stream-viewport-props";
import type { StreamItem } from "@/session/timeline/stream-item";
import { Button } from "@/ui/controls/button";
import { RetainedPanel } from "@/ui/retained-panel";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { Row } from "./_layout";

/**
 * The number of the oldest row at the start, and so also the count of rows still to be loaded. It
 * is 75 pages of 40, so loading comes down to exactly 0.
 */
const OLDEST = 3000;
const PAGE = 40;
const timestamp = new Date(0);
const words = "the cent that goes missing is handed out to whoever paid first so every share adds up again".split(" ");

/** Always the same for the same number. */
const vary = (index: number, below: number) =>
  Math.floor(Math.abs(Math.sin(index * 12.9898) * 43_758.5453) * below) % below;
/**
 * Each word depends on index + place, so a row's text is the one before it moved along by a word,
 * as far as their lengths allow.
 */
const write = (index: number, length: number) =>
  Array.from({ length }, (_, place) => words[vary(index + place, words.length)]).join(" ");

/**
 * Every thirteenth number is a question of eight words, such as row 3003 (13 × 231). The others
 * are answers of 5 to 94 words.
 */
function makeItem(index: number): StreamItem {
  const item = { id: `row:${index}`, timestamp };
  if (index % 13 === 0) return { ...item, kind: "user_message", text: `Question ${index}: ${write(index, 8)}` };
  return { ...item, kind: "assistant_message", text: write(index, 5 + vary(index, 90)) };
}

/**
 * Once the page has subscribed, a change replaces this object instead of altering it, because
 * useSyncExternalStore compares snapshots by identity.
 */
interface State {
  items: StreamItem[];
  /** How many older items there are. */
  first: number;
  isLoading: boolean;
}

/** A conversation without a host: older pages come when they are asked for, and its last row grows by a word at a time. */
class Conversation {
  readonly #listeners = new Set<() => void>();
  #state: State = { items: [], first: OLDEST, isLoading: false };
  /**
   * Kept apart from State: a spoken word notifies the listeners, but getState still returns the
   * same object, so the page does not redraw for it.
   */
  #live = { text: "" };
  #timer: ReturnType<typeof setInterval> | undefined;

  constructor(length: number) {
    this.#state.items = Array.from({ length }, (_, place) => makeItem(OLDEST + place));
  }

  /**
   * These members are arrow functions because they are handed out without their object, to
   * useSyncExternalStore, to onPress and to the strategy.
   */
  getState = () => this.#state;
  getText = () => this.#live.text;
  subscribe = (listener: () => void) => {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  };

  loadOlder = async () => {
    const { first } = this.#state;
    if (first === 0) return false;
    this.#set({ isLoading: true });
    await new Promise<void>((done) => void setTimeout(done, 120));
    // The rows just before the first one held: with first at 3000 these are 2960 to 2999.
    const page = Array.from({ length: Math.min(PAGE, first) }, (_, place) => makeItem(first - PAGE + place));
    // The items are read again after the wait, so rows added meanwhile are kept. Both fields
    // change in one step, which leaves first + items.length, the next free number, as it was: 3000
    // + 600 and 2960 + 640 are both 3600.
    this.#set({ items: [...page, ...this.#state.items], first: first - page.length, isLoading: false });
    return true;
  };

  toggleSpeech = () => {
    if (this.#timer) clearInterval(this.#timer);
    // The timer's handle also tells whether speech is running, so a second press has to clear it
    // to undefined.
    this.#timer = this.#timer ? undefined : setInterval(() => this.speak(), 40);
  };

  /** Says one more word; a text that is long enough joins the settled ones. */
  speak = () => {
    const { items, first } = this.#state;
    // The length of the text so far picks the next word, so the same text is spoken on each run.
    const text = `${this.#live.text} ${words[vary(this.#live.text.length, words.length)]}`;
    this.#live = { text };
    if (text.length < 700) return this.#tell();
    // Emptied before the row is added, so listeners never see the same text both live and settled.
    this.#live = { text: "" };
    // makeItem supplies the id and the time. The kind is overridden since the number may belong to
    // a question, as 3601 (13 × 277) does.
    this.#set({ items: [...items, { ...makeItem(first + items.length), kind: "assistant_message", text }] });
  };

  ask = () => {
    const { items, first } = this.#state;
    const id = `row:${first + items.length}`;
    this.#set({ items: [...items, { id, timestamp, kind: "user_message", text: "And then?" }] });
  };

  #set(changes: Partial<State>) {
    this.#state = { ...this.#state, ...changes };
    this.#tell();
  }

  #tell() {
    for (const listener of this.#listeners) listener();
  }
}

/** What has found its size once has it at once the next time, as with images that the browser holds. */
const seen = new Set<string>();

/** Has one height at first, and another a little later. */
function Late({ id, heights: [before, after] }: { id: string; heights: readonly [number, number] }) {
  // A row that is scrolled away and mounted again starts at its final height if it got that far
  // before.
  const [isReady, setReady] = useState(() => seen.has(id));
  useEffect(() => {
    if (isReady) return;
    // Waits 60 to 459 ms, fixed by the id, so neighbouring rows change height at different
    // moments.
    const timer = setTimeout(
      () => {
        seen.add(id);
        setReady(true);
      },
      60 + vary(id.length * 7 + Number(id.split(":")[1]), 400),
    );
    // A row unmounted before its time is not marked as seen and waits anew when it returns.
    return () => clearTimeout(timer);
  }, [id, isReady]);
  return <View style={[styles.picture, { height: isReady ? after : before }]} />;
}

function Group({ id }: { id: string }) {
  const [isOpen, setOpen] = useState(false);
  return (
    <View>
      <Text role="button" aria-expanded={isOpen} onPress={() => setOpen(!isOpen)} style={styles.text}>
        {`Calls of ${id}`}
      </Text>
      {isOpen && <View style={[styles.picture, { height: 260 }]} />}
    </View>
  );
}

const Item = memo(function Item({ item, speech }: { item: StreamItem; speech?: Conversation }) {
  // Hooks cannot be skipped, so a settled row subscribes to nothing and reads a constant.
  const spoken = useSyncExternalStore(speech?.subscribe ?? (() => () => {}), speech?.getText ?? (() => ""));
  // The number after the colon picks the extras: row 3013 grows from 24 to 240 (3013 % 17 is 4),
  // row 3009 shrinks from 380 to 150 (3009 % 19 is 7). The live row's number is 1, which matches
  // none of the three tests, so it has text alone.
  const index = Number(item.id.split(":")[1]);
  return (
    <View style={styles.row}>
      {index % 17 === 4 && <Late id={item.id} heights={[24, 240]} />}
      {index % 19 === 7 && <Late id={item.id} heights={[380, 150]} />}
      {index % 11 === 5 && <Group id={item.id} />}
      <Text style={[styles.text, item.kind === "user_message" && styles.prompt]}>
        {speech ? spoken : "text" in item && item.text}
      </Text>
    </View>
  );
});

/** A conversation of uneven rows whose pictures come late, whose diagrams shrink, and that grows at both ends. */
export default function LongConversationPage() {
  const isMobileBreakpoint = useIsCompactFormFactor();
  const { height } = useWindowDimensions();
  const [conversation] = useState(() => new Conversation(600));
  const { items, first, isLoading } = useSyncExternalStore(conversation.subscribe, conversation.getState);
  // Chosen on the first render and kept, so resizing the window past the breakpoint does not swap
  // the strategy.
  const [strategy] = useState(() => resolveStreamRenderStrategy({ isMobileBreakpoint }));
  const viewport = useRef<StreamViewportHandle>(null);
  const [isNearBottom, setNearBottom] = useState(true);
  const [readItem, setReadItem] = useState<string | null>(null);
  const [isShown, setShown] = useState(true);
  const [hasPlan, setHasPlan] = useState(false);
  const jumps = useRef(0);
  const showQuestion = () => {
    // Starts at the first loaded question and moves on by a varying count. With rows 3000 to 3599
    // that is 231 plus 0 to 45, so the target lies between row 3003 and row 3588 and is loaded.
    const question = Math.ceil(first / 13) + vary((jumps.current += 1), Math.floor(items.length / 13));
    viewport.current?.scrollToMessage?.(`row:${question * 13}`);
  };
  // Held in state for a stable identity. The text made here is not shown, as the live row draws
  // the spoken one.
  const [live] = useState<StreamItem[]>([{ ...makeItem(1), id: "live:1" }]);
  // One function for the life of the page, which lets the memo on Item skip rows whose item is
  // unchanged.
  const [renderRow] = useState(() => (item: StreamItem) => (
    <Item item={item} speech={item.id === "live:1" ? conversation : undefined} />
  ));
  // The two slices meet at this index, so each settled row lands in exactly one segment.
  const start = findMountedWindowStart(items, DEFAULT_MOUNTED_RECENT_STREAM_ITEMS);
  return (
    <View style={{ height: height - 120 }}>
      <Row>
        <Button size="xs" onPress={conversation.toggleSpeech}>
          Speak
        </Button>
        <Button size="xs" onPress={conversation.speak}>
          One word
        </Button>
        <Button size="xs" onPress={conversation.ask}>
          Ask
        </Button>
        <Button size="xs" onPress={() => setHasPlan(!hasPlan)}>
          Plan
        </Button>
        <Button size="xs" onPress={() => viewport.current?.scrollToBottom()}>
          To the end
        </Button>
        <Button size="xs" onPress={showQuestion}>
          To a question
        </Button>
        <Button size="xs" onPress={() => setShown(!isShown)}>
          {isShown ? "Hide" : "Show"}
        </Button>
        <Text style={styles.text}>{`${isNearBottom ? "At the end" : "Further up"}, ${readItem}`}</Text>
      </Row>
      <RetainedPanel active={isShown}>
        {strategy.render({
          agentId: "a",
          segments: { historyVirtualized: items.slice(0, start), historyMounted: items.slice(start), liveHead: live },
          renderRow,
          liveAuxiliary: (
            <>
              <Text style={styles.text}>Working…</Text>
              <Group id="the question" />
              {hasPlan && <View testID="plan" style={[styles.picture, { height: 2000 }]} />}
            </>
          ),
          listEmptyComponent: null,
          viewportRef: viewport,
          onNearBottomChange: setNearBottom,
          onReadingPositionChange: setReadItem,
          onNearHistoryStart: conversation.loadOlder,
          isLoadingOlderHistory: isLoading,
          hasOlderHistory: first > 0,
          olderHistoryProgressKey: `${first}`,
        })}
      </RetainedPanel>
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  row: { paddingBottom: spacing[3] },
  text: { color: colors.foreground, ...text.content },
  prompt: { alignSelf: "flex-end", backgroundColor: colors.surface2, padding: spacing[3] },
  picture: { backgroundColor: colors.surface3, marginBottom: spacing[1] },
}));

/*
 * Checks how conversation rows are laid out: their gaps, spacings, turn footers and the text of a
 * copied answer. A line of short words becomes a list of items, which a test splits into settled
 * history and live head. Turn timing is derived from both lists, then the arranger lays them out,
 * and the result comes back as plain lists from the oldest row to the newest. Each layout has an
 * arranger of its own unless a test passes one in to see what it remembers.
 */
import { expect, test } from "vitest";
import type { StreamItem } from "@/session/timeline/stream-item";
import { deriveStreamTurnTiming } from "../render-model/turn-timing";
import { nativeStreamStrategy, webStreamStrategy } from "../strategy/stream-strategy";
import { readAnswer } from "./read-answer";
import { createStreamLayout } from "./stream-layout";

/**
 * ">" is a prompt, "#" a tool call, "!" a note of the host's, "a1" the first block of the message a; "/" begins a turn, and
 * each row takes a second.
 */
function read(line: string): StreamItem[] {
  let turn = 0;
  return line.split(" ").map((word, index) => {
    // Counted before the row is made, so a marked row is the first of its new turn: "/> a1 /b1"
    // gives t1, t1, t2.
    if (word.startsWith("/")) turn += 1;
    const name = word.replace("/", "");
    const item = {
      id: `${name}@${index}`,
      timestamp: new Date(index * 1000),
      timelineCursor: { epoch: "e", seq: index + 1 },
      turnId: `t${turn}`,
      text: `${name}\n`,
    };
    if (name === ">") return { kind: "user_message", ...item };
    if (name === "!")
      return {
        kind: "notification",
        ...item,
        turnId: undefined,
        sourceType: "notification",
        level: "info",
        message: "",
      };
    // The gap rules treat a thought just like a tool call, so it can stand for one here.
    if (name === "#") return { kind: "thought", status: "ready", ...item };
    return { kind: "assistant_message", ...item, blockGroupId: name[0], blockIndex: 0 };
  });
}

interface Options {
  isTurnActive?: boolean;
  strategy?: typeof webStreamStrategy;
  arrange?: ReturnType<typeof createStreamLayout>;
  earlierParts?: { startSeq: number; endSeq: number }[];
}

function layOut(tail: StreamItem[], head: StreamItem[], options: Options = {}) {
  const { isTurnActive = false, strategy = webStreamStrategy, arrange = createStreamLayout(), earlierParts } = options;
  const { byAssistantId } = deriveStreamTurnTiming({ tail, head, isTurnActive, activeTurnStartedAt: null });
  const layout = arrange({
    strategy,
    history: strategy.orderTail(tail),
    liveHead: strategy.orderHead(head),
    isTurnActive,
    timingByAssistantId: byAssistantId,
    earlierParts,
  });
  // Written as id and length, such as "a2@2 4000"; a footer without timing shows "-", and no
  // footer stays null.
  const show = (footer: typeof layout.auxiliaryTurnFooter) =>
    footer && `${footer.item.id} ${footer.timing?.durationMs ?? "-"}`;
  return {
    layout,
    gaps: [...tail, ...head].map((item) => layout.of(item)!.gapBelow),
    spacings: [...tail, ...head].map((item) => layout.of(item)!.assistantSpacing),
    footers: [...tail, ...head].map((item) => show(layout.of(item)!.completedFooter)).filter(Boolean),
    last: show(layout.auxiliaryTurnFooter),
    copied: layout.auxiliaryTurnFooter && readAnswer([...tail, ...head], layout.auxiliaryTurnFooter.item, layout),
  };
}

test.each([webStreamStrategy, nativeStreamStrategy])(
  "rows are laid out by their neighbours, whatever their order",
  (strategy) => {
    const items = read("/> a1 a2 # # /> > b1");
    const { gaps, spacings, footers, last } = layOut(items.slice(0, 6), items.slice(6), { strategy });
    // Row 4 ends the first answer, so its footer replaces the gap and leaves 0. The 4 after it
    // lies between the prompts at 5 and 6, which stand on either side of the border between
    // history and live rows.
    expect(gaps).toEqual([0, 12, 4, 0, 0, 4, 0, 0]);
    expect(spacings.filter((spacing) => spacing !== "default")).toEqual([
      "compactBottom",
      "compactTop",
      "compactBottom",
    ]);
    // The footer stands below the last row of the answer, and belongs to its last text.
    expect([footers, last]).toEqual([["a2@2 4000"], "b1@7 2000"]);
  },
);

test("a prompt within a turn does not end the answer, and a turn without a prompt has no length", () => {
  // The turn of b1 has no prompt, so a2 gets no footer and b1 ends the answer. The footer of c1 is
  // the auxiliary one, which this list leaves out.
  expect(layOut(read("/> a1 > a2 /b1 /> c1"), []).footers).toEqual(["b1@4 -"]);
  expect(layOut(read("/> a1"), [], { isTurnActive: true }).last).toBeNull();
  // The search climbs over both notes to a1, and their two seconds do not count towards its
  // length.
  expect(layOut(read("/> a1 ! !"), []).last).toBe("a1@1 1000");
});

test("a turn is timed from its beginning, also where that is hidden and a prompt stands first", () => {
  const items = read("/> a1 > a2 # /> b1");
  const time = (start: number) => {
    const options = { head: [], isTurnActive: false, activeTurnStartedAt: null };
    const shown = { above: items.slice(0, start), tail: items.slice(start) };
    return [...deriveStreamTurnTiming({ ...shown, ...options }).byAssistantId.values()].map((each) => each.durationMs);
  };
  // Starting at row 2 still gives 4000, from the hidden prompt at 0 s to the thought at 4 s.
  // Starting at row 1 lists a1 as well, with the length of the same turn.
  expect([time(2), time(5), time(1)]).toEqual([[4000, 1000], [1000], [4000, 4000, 1000]]);
});

test("an answer is copied whole, and has nothing of what stands above missing messages", () => {
  const items = read("/> a1 /> b1 ! b2 > b3 >");
  expect(layOut(items.slice(0, 7), items.slice(7)).copied).toBe("b1\n\nb2\n\nb3");
  const earlierParts = [{ startSeq: 1, endSeq: 2 }];
  // Without a prompt between them, a1 and b1 would be one answer; only the part that ends at 2,
  // between their numbers 2 and 3, cuts a1 off.
  expect(layOut(read("/> a1 /b1 b2"), [], { earlierParts }).copied).toBe("b1\n\nb2");
  expect(layOut(read("/> a1 /# #"), [], { earlierParts }).last).toBeNull();
});

test("while an answer grows, rows of the history and their footers stay the same objects", () => {
  const arrange = createStreamLayout();
  const items = read("/> a1 # /> b1 b2 b3");
  const before = layOut(items.slice(0, 5), items.slice(5, 6), { arrange, isTurnActive: true }).layout;
  // Taken before the next pass, since every layout of one arranger looks rows up in the same map
  // and would later return the newer ones.
  const known = items.slice(0, 4).map((item) => before.of(item));
  const after = layOut(items.slice(0, 6), items.slice(6), { arrange, isTurnActive: true }).layout;
  expect(after).not.toBe(before);
  for (const [index, row] of known.entries()) expect(after.of(items[index]!)).toBe(row);
  // The timings are derived anew here, so the layout stays the same only because footers are
  // compared by their values.
  const again = layOut(items.slice(0, 6), items.slice(6), { arrange, isTurnActive: true }).layout;
  expect(again).toBe(after);
});

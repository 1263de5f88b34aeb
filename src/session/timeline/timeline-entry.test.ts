/*
 * Checks how a page's entry is read when its numbers come in single steps or its time is
 * unreadable.
 */
import { expect, test } from "vitest";
import { mergePageEntries } from "./merge-page-entries.ts";
import { readPageEntry } from "./timeline-entry.ts";

test("a text whose numbers a host lists one by one takes the place of what came of it live", () => {
  const item = { type: "assistant_message", text: "all of it", messageId: "m" } as const;
  const common = { provider: "codex", timestamp: "2026-01-01T00:00:00Z", seqStart: 1, seqEnd: 4 };
  const sourceSeqRanges = [1, 2, 3, 4].map((seq) => ({ startSeq: seq, endSeq: seq }));
  const whole = readPageEntry({ ...common, item, sourceSeqRanges });
  // The four single numbers were joined into the run 1–4, which holds this 1–3 as a whole; no
  // single one of the four would.
  const held = { ...whole, item: { ...item, text: "all of" }, runs: [{ startSeq: 1, endSeq: 3 }] };
  expect(mergePageEntries([held], [whole])).toEqual({ entries: [whole], added: [] });
});

test("a time that cannot be read costs nobody the conversation", () => {
  const item = { type: "reasoning", text: "Hm" } as const;
  const entry = readPageEntry({ provider: "p", item, timestamp: "soon", seqStart: 1, seqEnd: 1, sourceSeqRanges: [] });
  // The start of the epoch stands in for "soon", so reading does not throw.
  expect(entry.timestamp).toEqual(new Date(0));
});

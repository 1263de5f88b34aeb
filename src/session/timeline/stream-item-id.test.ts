import { expect, test } from "vitest";
import { createAssistantItemId, createUniqueTimelineId } from "./stream-item-id.ts";
import type { StreamItem } from "./stream-item.ts";

const timestamp = new Date(0);

// The device's copy of a timeline holds these: they must not come out otherwise.
test.each([
  ["abc", 0, "user_0_22ci_0"],
  ["", 36, "user_0_0_10"],
  // Its hash is the least 32-bit number there is.
  ["polygenelubricants", 0, "user_0_zik0zk_0"],
])("the id of %j over %i items", (text, listLength, id) => {
  expect(createUniqueTimelineId("user", text, timestamp, listLength)).toBe(id);
});

test("each segment of a message takes the next free id", () => {
  const items: StreamItem[] = [];
  const reserved = new Set(["m"]);
  for (let n = 0; n < 12; n += 1) {
    const id = createAssistantItemId(items, "m", "text", timestamp, reserved);
    items.push({ kind: "assistant_message", id, text: "text", timestamp });
  }
  const ids = items.map(({ id }) => id);
  expect([ids[0], ids[1], ids.at(-2), ids.at(-1)]).toEqual([
    "m:segment:0",
    "m:segment:0:1",
    "m:segment:0:a",
    "m:segment:0:b",
  ]);
});

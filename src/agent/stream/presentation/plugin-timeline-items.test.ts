/*
 * Projects two updates of one task list through a plugin's transform and reads which rows come
 * out. The transform names its entry after the item it was offered, so the ids tell which items
 * were replaced.
 */
import { expect, test, vi } from "vitest";
import { tellTaskList } from "@/session/timeline/task-lists";
import { projectPluginTimelineItems, type TimelineTransform } from "./plugin-timeline-items";

const show = (id: string) => [{ pluginId: "paper", id, kind: "tasks", version: 1 }];

test("a plugin shows each state of a task list once, however many tasks it changed", () => {
  const origin = { provider: "codex", timestamp: new Date(0) };
  const { added: made } = tellTaskList(
    undefined,
    { isPreviousLast: false, isPreviousAnswered: false },
    {
      ...origin,
      id: "made",
      items: [
        { text: "a", completed: false, status: "in_progress" },
        { text: "b", completed: false, status: "pending" },
      ],
    },
  );
  const { added: moved } = tellTaskList(
    made[0],
    { isPreviousLast: true, isPreviousAnswered: false },
    {
      ...origin,
      id: "moved",
      items: [
        { text: "a", completed: true, status: "completed" },
        { text: "b", completed: false, status: "in_progress" },
      ],
    },
  );
  expect(moved).toHaveLength(2);
  const items = [...made, ...moved];
  // Both items of the second update share one `items` array, so the later of them gives way to an
  // empty list.
  expect(projectPluginTimelineItems(items, ({ sourceId }) => show(sourceId)).map(({ id }) => id)).toEqual([
    "paper/made_0",
    "paper/moved_0",
  ]);
  expect(projectPluginTimelineItems(items, () => undefined)).toBe(items);
  const transform = vi.fn<TimelineTransform>((offered) => show(offered.sourceId));
  expect(projectPluginTimelineItems(items, Object.assign(transform, { itemTypes: new Set(["error"]) }))).toBe(items);
  expect(transform).not.toHaveBeenCalled();
  expect(projectPluginTimelineItems(items, Object.assign(transform, { itemTypes: new Set(["todo"]) }))).toHaveLength(2);
});

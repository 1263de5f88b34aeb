/*
 * Feeds successive states of a task list through `appendTodoList` and checks which activities the
 * items tell of, that the last item holds the newest state, and that no id occurs twice.
 */
import { expect, test } from "vitest";
import type { TodoEntry } from "../../protocol/timeline-items.ts";
import type { StreamItem, TaskActivity } from "./stream-item.ts";
import { appendTodoList } from "./task-lists.ts";

/** "a b* c+": a is pending, b is in progress, c is done. */
function entries(text: string): TodoEntry[] {
  // Splitting "" gives one empty word, which the filter drops, so "" is an empty list. A done task
  // such as "c+" keeps the status "pending", so the cases also show that `completed` outweighs
  // `status`.
  return text
    .split(" ")
    .filter(Boolean)
    .map((word) => ({
      text: word.replace(/[*+]$/, ""),
      completed: word.endsWith("+"),
      status: word.endsWith("*") ? "in_progress" : "pending",
    }));
}

const created = (count: number): TaskActivity => ({ type: "created", count });
test.each<[string, string[], TaskActivity[]]>([
  ["an empty first list", [""], []],
  [
    "what was started and done",
    ["a b c", "a+ b* c"],
    [created(3), { type: "completed", task: "a" }, { type: "started", task: "b" }],
  ],
  ["no news", ["a b*", "a b"], [created(2)]],
  ["a task added right after the list was made", ["a", "a b"], [created(2)]],
  ["a task added when it is done", ["a", "a b+"], [created(1), { type: "added", task: "b" }]],
  [
    "a task added later",
    ["a", "a*", "a* b"],
    [created(1), { type: "started", task: "a" }, { type: "added", task: "b" }],
  ],
  ["a list that starts anew", ["a", "", "b"], [created(1), created(1)]],
])("%s", (_, updates, activities) => {
  let items: StreamItem[] = [];
  for (const [index, update] of updates.entries()) {
    items = appendTodoList(items, "codex", entries(update), { timestamp: new Date(index) });
  }
  expect(items.map((item) => item.kind === "todo_list" && item.activity)).toEqual(activities);
  const last = items.at(-1);
  // An empty first list makes no item at all, hence the fallback to [].
  expect(last?.kind === "todo_list" ? last.items : []).toEqual(entries(updates.at(-1)!));
  expect(new Set(items.map(({ id }) => id)).size).toBe(items.length);
});

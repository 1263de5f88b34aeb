import type { Work } from "../world/agents/work.ts";

interface Task {
  text: string;
  /** How it is put while it is being done. */
  activeForm: string;
}

/** Puts up a task list. Each call of what it gives back finishes one task and begins the next. */
export function startTodoList(work: Work, tasks: readonly Task[]): () => void {
  let current = -1;
  function tell() {
    const items = tasks.map((task, index) => {
      const status = index < current ? "completed" : index === current ? "in_progress" : "pending";
      return { ...task, id: String(index + 1), completed: index < current, status } as const;
    });
    work.tell({ type: "todo", items });
  }
  tell();
  return () => {
    current += 1;
    tell();
  };
}

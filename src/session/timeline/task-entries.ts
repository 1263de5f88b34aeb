import { z } from "zod";

const TaskStatusSchema = z.enum(["pending", "in_progress", "completed"]);

/** A task as a tool call states it. */
export interface TaskEntry {
  text: string;
  status: z.infer<typeof TaskStatusSchema>;
  completed: boolean;
}

const toEntry = (text: string, status: TaskEntry["status"]): TaskEntry => ({
  text,
  status,
  completed: status === "completed",
});

const TodoWriteSchema = z
  .object({
    todos: z.array(z.object({ content: z.string(), status: TaskStatusSchema, activeForm: z.string().optional() })),
  })
  .transform(({ todos }) =>
    todos.map(({ content, status, activeForm }) => toEntry(activeForm?.trim() || content.trim() || content, status)),
  );

const UpdatePlanSchema = z
  .object({ plan: z.array(z.object({ step: z.string(), status: TaskStatusSchema.catch("pending") })) })
  .transform(({ plan }) => plan.map(({ step, status }) => toEntry(step.trim(), status)).filter(({ text }) => text));

const inputSchemas = new Map<string, z.ZodType<TaskEntry[]>>([
  ["todowrite", TodoWriteSchema],
  ["todo_write", TodoWriteSchema],
  ["update_plan", UpdatePlanSchema],
]);

/** Providers spell one tool "Todo Write", "todo-write" or "todo.write". */
export function normalizeToolName(name: string): string {
  return name
    .trim()
    .replace(/[.\s-]+/g, "_")
    .toLowerCase();
}

/** The task list that a tool call keeps. Null: it keeps none, or its input is not valid. */
export function extractTaskEntriesFromToolCall(name: string, input: unknown): TaskEntry[] | null {
  return inputSchemas.get(normalizeToolName(name))?.safeParse(input).data ?? null;
}

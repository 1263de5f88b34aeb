import { z } from "zod";
import type { AgentPermissionRequest } from "../../../src/protocol/agent-permissions.ts";
import type { ToolCallTimelineItem } from "../../../src/protocol/timeline-items.ts";

const PlanSchema = z.object({ plan: z.string() });
const FormSchema = z.object({ questions: z.tuple([z.object({ question: z.string() })]).rest(z.unknown()) });

/**
 * The text by which a person hears of a question that they may not have on the screen. A plan or a form has no title of
 * its own, and the name of its tool would say nothing.
 */
export function describeQuestion({ title, description, input, name }: AgentPermissionRequest): string {
  const asked = FormSchema.safeParse(input).data?.questions[0].question ?? PlanSchema.safeParse(input).data?.plan;
  return title ?? asked ?? description ?? name;
}

/**
 * For questions that go without an answer: the plans among them as the conversation keeps them. Until then only the
 * question shows a plan.
 */
export function describeUndecidedPlans(questions: readonly AgentPermissionRequest[]): ToolCallTimelineItem[] {
  return questions.flatMap(({ id: callId, kind, name, input }) => {
    const text = kind === "plan" ? PlanSchema.safeParse(input).data?.plan : undefined;
    if (!text) return [];
    return { type: "tool_call", callId, name, detail: { type: "plan", text }, status: "canceled", error: null };
  });
}

import { z } from "zod";
import type { AgentPermissionRequest } from "../../../src/protocol/agent-permissions.ts";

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

import { z } from "zod";
import type { AgentPermissionRequest } from "../../../src/protocol/agent-permissions.ts";

const PlanSchema = z.object({ plan: z.string() });
const FormSchema = z.object({ questions: z.tuple([z.object({ question: z.string() })]).rest(z.unknown()) });

/** What a person reads of a question who does not see it. Plans and forms have only the name of a tool, which says nothing. */
export function describeQuestion({ title, description, input, name }: AgentPermissionRequest): string {
  const asked = FormSchema.safeParse(input).data?.questions[0].question ?? PlanSchema.safeParse(input).data?.plan;
  return title ?? asked ?? description ?? name;
}

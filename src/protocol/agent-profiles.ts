import { z } from "zod";
import { JsonObjectSchema } from "./json-value.ts";

/** A saved preset for new agents. Open: other apps may keep more in it. */
export const AgentProfileSchema = z.looseObject({
  id: z.string(),
  name: z.string(),
  icon: z.string().optional(),
  color: z.string().optional(),
  provider: z.string(),
  model: z.string().optional(),
  modeId: z.string().optional(),
  thinkingOptionId: z.string().optional(),
  /** By feature id. */
  featureValues: JsonObjectSchema.optional(),
  notes: z.string().optional(),
});
export type AgentProfile = z.infer<typeof AgentProfileSchema>;

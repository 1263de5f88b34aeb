import { z } from "zod";
import { envelope } from "./message.ts";

const skillNames = z.array(z.string());

/** Which of the skills that a daemon offers its agents shall have. */
export const AgentSkillSelectionSchema = z.discriminatedUnion("mode", [
  z.strictObject({ mode: z.literal("all") }),
  z.strictObject({ mode: z.literal("custom"), skills: skillNames }),
]);
export type AgentSkillSelection = z.infer<typeof AgentSkillSelectionSchema>;

/** A change that the installed skills still need to fit the selection. */
export const AgentSkillOperationSchema = z.strictObject({
  kind: z.enum(["add", "update", "delete"]),
  name: z.string(),
});
export type AgentSkillOperation = z.infer<typeof AgentSkillOperationSchema>;

export const AgentSkillsStatusSchema = z.object({
  state: z.enum(["not-installed", "up-to-date", "drift"]),
  ops: z.array(AgentSkillOperationSchema),
  available: skillNames,
  installed: skillNames,
  selection: AgentSkillSelectionSchema,
});
export type AgentSkillsStatus = z.infer<typeof AgentSkillsStatusSchema>;

export const AgentSkillsConfirmationSchema = z.strictObject({ removals: skillNames });

export const AgentSkillsSaveResultSchema = AgentSkillsStatusSchema.extend({
  /** Not null: nothing was saved yet. The same selection saves once it comes with these removals confirmed. */
  confirmationRequired: AgentSkillsConfirmationSchema.nullable(),
});
export type AgentSkillsSaveResult = z.infer<typeof AgentSkillsSaveResultSchema>;

function strictRequest<const Type extends string, Fields extends z.ZodRawShape = {}>(
  type: Type,
  fields = {} as Fields,
) {
  return z.strictObject({ type: z.literal(type), requestId: z.string(), ...fields });
}

const statusPayload = AgentSkillsStatusSchema.extend({ requestId: z.string() });

export const AgentSkillsGetStatusRequestSchema = strictRequest("agent.skills.get_status.request");
export const AgentSkillsGetStatusResponseSchema = envelope("agent.skills.get_status.response", statusPayload);

export const AgentSkillsReconcileRequestSchema = strictRequest("agent.skills.reconcile.request");
export const AgentSkillsReconcileResponseSchema = envelope("agent.skills.reconcile.response", statusPayload);

export const AgentSkillsUninstallRequestSchema = strictRequest("agent.skills.uninstall.request");
export const AgentSkillsUninstallResponseSchema = envelope("agent.skills.uninstall.response", statusPayload);

export const AgentSkillsSaveSelectionRequestSchema = strictRequest("agent.skills.save_selection.request", {
  selection: AgentSkillSelectionSchema,
  confirmedRemovals: skillNames.optional(),
});
export const AgentSkillsSaveSelectionResponseSchema = envelope(
  "agent.skills.save_selection.response",
  AgentSkillsSaveResultSchema.extend({ requestId: z.string() }),
);

/** Hands over a selection that an older app kept on the device. */
export const AgentSkillsImportLegacySelectionRequestSchema = strictRequest(
  "agent.skills.import_legacy_selection.request",
  { selection: AgentSkillSelectionSchema },
);
export const AgentSkillsImportLegacySelectionResponseSchema = envelope(
  "agent.skills.import_legacy_selection.response",
  z.object({ requestId: z.string(), imported: z.boolean(), selection: AgentSkillSelectionSchema }),
);

export const agentSkillInboundMessages = [
  AgentSkillsGetStatusRequestSchema,
  AgentSkillsReconcileRequestSchema,
  AgentSkillsUninstallRequestSchema,
  AgentSkillsSaveSelectionRequestSchema,
  AgentSkillsImportLegacySelectionRequestSchema,
] as const;

export const agentSkillOutboundMessages = [
  AgentSkillsGetStatusResponseSchema,
  AgentSkillsReconcileResponseSchema,
  AgentSkillsUninstallResponseSchema,
  AgentSkillsSaveSelectionResponseSchema,
  AgentSkillsImportLegacySelectionResponseSchema,
] as const;

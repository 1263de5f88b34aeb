import { z } from "zod";
import type { StoreApi } from "zustand/vanilla";
import { WorkspaceAttachmentSchema } from "../composer-attachment.ts";
import { createKeptRecords } from "../sending/kept-records.ts";
import { buildDraftWorkspaceAttachmentScopeKey, readDraftIdOfScope } from "../workspace-attachments/scope-key.ts";
import type { WorkspaceAttachmentsStore } from "../workspace-attachments/workspace-attachments-store.ts";
import { WorkspaceDraftTabSetupSchema } from "../workspace-tabs/workspace-tab-target.ts";
import type { WorkspaceDraftSubmissionStore } from "./draft-submission-store.ts";

const DraftContextSchema = z.object({
  draftId: z.string(),
  /** When it was begun, in ms since the epoch. */
  sentAt: z.number(),
  attachments: z.array(WorkspaceAttachmentSchema).readonly(),
  setup: z.object({ setup: WorkspaceDraftTabSetupSchema, sourceDirectory: z.string().nullable() }).nullable(),
});
type DraftContext = z.infer<typeof DraftContextSchema>;

const keptContexts = createKeptRecords<DraftContext>({
  keyPrefix: "@ruvak:draft-context:",
  idOf: ({ draftId }) => draftId,
  schema: DraftContextSchema,
});

/** What belongs to a draft is deleted after so long: an earlier conversation takes much room. */
const LONGEST_KEPT_MS = 30 * 24 * 60 * 60_000;

interface Stores {
  attachments: StoreApi<WorkspaceAttachmentsStore>;
  submissions: StoreApi<WorkspaceDraftSubmissionStore>;
}

/**
 * Keeps on the device what a draft goes on from: an earlier conversation, and what that agent ran on. Without it the first
 * message would go to an agent that knows nothing. Resolves once what was kept is there again.
 */
export async function keepDraftContexts({ attachments, submissions }: Stores): Promise<void> {
  /** As they lie on the device, by draft. */
  const known = new Map<string, DraftContext>();

  function read(draftId: string): DraftContext {
    const { attachmentsByScope } = attachments.getState();
    return {
      draftId,
      sentAt: known.get(draftId)?.sentAt ?? Date.now(),
      attachments: attachmentsByScope.get(buildDraftWorkspaceAttachmentScopeKey(draftId)) ?? [],
      setup: submissions.getState().setupByDraftId.get(draftId) ?? null,
    };
  }

  function write(): void {
    const scopes = [...attachments.getState().attachmentsByScope.keys()];
    const { setupByDraftId } = submissions.getState();
    const draftIds = [...scopes.flatMap((scope) => readDraftIdOfScope(scope) ?? []), ...setupByDraftId.keys()];
    for (const draftId of new Set([...draftIds, ...known.keys()])) {
      const before = known.get(draftId);
      const context = read(draftId);
      if (context.attachments.length === 0 && !context.setup) {
        known.delete(draftId);
        if (before) void keptContexts.forget(before);
      } else if (before?.attachments !== context.attachments || before.setup !== context.setup) {
        known.set(draftId, context);
        void keptContexts.keep(context);
      }
    }
  }

  for (const context of await keptContexts.readAll()) {
    const { draftId, setup } = context;
    const isNew = read(draftId).attachments.length > 0;
    if (context.sentAt < Date.now() - LONGEST_KEPT_MS) void keptContexts.forget(context);
    else if (!isNew) {
      const scopeKey = buildDraftWorkspaceAttachmentScopeKey(draftId);
      attachments.getState().setWorkspaceAttachments({ scopeKey, attachments: context.attachments });
      if (setup) submissions.getState().setDraftSetup({ draftId, ...setup });
      known.set(draftId, { ...read(draftId), sentAt: context.sentAt });
    }
  }
  write();
  attachments.subscribe(write);
  submissions.subscribe(write);
}

import { z } from "zod";
import { CreationKindSchema } from "../../protocol/creation-records.ts";
import { ComposerAttachmentSchema } from "../composer-attachment.ts";
import { DRAFT_CREATION_PREFIX, EmptiedDraftSchema } from "../drafts/text-moves.ts";
import { readableList } from "../readable-list.ts";
import { createKeptRecords } from "../sending/kept-records.ts";
import { splitSentAttachments } from "../sending/sent-message.ts";
import type { UserMessageItem } from "../timeline/stream-item.ts";
import { createUserMessage } from "../timeline/user-message.ts";
import { getInitialClientMessageId, type NewCreateFlow } from "./create-flow-store.ts";

/** The first message to an agent that is being made for it. */
const DraftCreationSchema = z.object({
  serverId: z.string(),
  workspaceId: z.string(),
  /** Under which the host knows the creation too. */
  draftId: z.string(),
  /** Whether the host was asked for the agent alone, or for its workspace with it. */
  kind: CreationKindSchema,
  text: z.string(),
  attachments: readableList(ComposerAttachmentSchema),
  /** In ms since the epoch, by this device's clock. */
  sentAt: z.number(),
  /** The draft's own box, when it was written there. */
  emptied: EmptiedDraftSchema.optional().catch(undefined),
});
export type DraftCreation = z.infer<typeof DraftCreationSchema>;
/** What a host has to be told to find out what became of the creation. */
export type DraftCreationMark = Pick<DraftCreation, "serverId" | "draftId" | "kind" | "text" | "sentAt">;

/** The draft stays the same however often it is tried. */
export const identifyDraftCreation = ({ draftId, sentAt }: Pick<DraftCreation, "draftId" | "sentAt">): string =>
  `${draftId}@${sentAt}`;

/** On this device until it is known what became of them. */
export const keptDraftCreations = createKeptRecords<DraftCreation>({
  keyPrefix: DRAFT_CREATION_PREFIX,
  idOf: identifyDraftCreation,
  schema: DraftCreationSchema,
});

/** How the app shows it until there is an agent. */
export function describeCreateFlow(creation: DraftCreation): NewCreateFlow {
  const { serverId, workspaceId, draftId, text, sentAt } = creation;
  const clientMessageId = getInitialClientMessageId(draftId);
  const sent = splitSentAttachments(creation);
  return { serverId, workspaceId, draftId, agentId: null, clientMessageId, text, timestamp: sentAt, ...sent };
}

export function describeFirstMessage(flow: NewCreateFlow): UserMessageItem {
  const { clientMessageId, text, timestamp, images, attachments } = flow;
  return createUserMessage({
    clientMessageId,
    text,
    timestamp: new Date(timestamp),
    ...(images && { images }),
    ...(attachments && { attachments }),
  });
}

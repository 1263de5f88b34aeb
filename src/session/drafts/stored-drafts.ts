import { z } from "zod";
import { isRecord } from "../../base/is-record.ts";
import { AttachmentMetadataSchema, type AttachmentMetadata } from "../attachment-metadata.ts";
import { UserComposerAttachmentSchema, type UserComposerAttachment } from "../composer-attachment.ts";
import { isLegacyNewWorkspaceDraftKey, NEW_WORKSPACE_DRAFT_KEY } from "../workspace-tabs/draft-keys.ts";
import { DRAFT_LIFECYCLES, toDraftInputIfReady, type DraftRecord, type Drafts } from "./draft-record.ts";

/** Of the record in which the device keeps all drafts. */
const DRAFT_STORE_VERSION = 5;
/** In the stored record this draft stands apart from the others. */
const CREATE_MODAL_DRAFT_KEY = "create-modal";

const strangers = z.array(z.unknown()).catch([]);
const StoredStateSchema = z.object({
  drafts: z.record(z.string(), z.unknown()).catch({}),
  createModalDraft: z.unknown().optional(),
});
const StoredInputSchema = z.object({ text: z.string().catch(""), attachments: strangers, images: strangers });
const StoredStampSchema = z.object({
  lifecycle: z.enum(DRAFT_LIFECYCLES).catch("active"),
  updatedAt: z.number().catch(() => Date.now()),
  version: z.int().min(1).catch(1),
  returned: z.array(z.string()).optional().catch(undefined),
});

/** Earlier versions kept images inside the draft, or by the address of their file. */
const LegacyDraftImageSchema = z.object({ uri: z.string(), mimeType: z.string().optional() });
export type LegacyDraftImage = z.infer<typeof LegacyDraftImageSchema>;
export type StoreLegacyImage = (image: LegacyDraftImage) => Promise<AttachmentMetadata>;

export function serializeDrafts(drafts: Drafts): string {
  const { [CREATE_MODAL_DRAFT_KEY]: createModalDraft = null, ...others } = Object.fromEntries(drafts);
  return JSON.stringify({ state: { drafts: others, createModalDraft }, version: DRAFT_STORE_VERSION });
}

/**
 * Reads what this or an earlier version has stored, told apart by its form alone. What can't be read is left out, and
 * the rest is kept.
 */
export async function parseStoredDrafts(
  text: string | null,
  storeLegacyImage: StoreLegacyImage,
): Promise<{ drafts: Drafts; isCurrent: boolean }> {
  const { state, version } = parseJsonRecord(text);
  const { drafts, createModalDraft } = StoredStateSchema.safeParse(state).data ?? { drafts: {} };
  const migrated = new Map<string, DraftRecord>();
  for (const [key, stored] of [...Object.entries(drafts), [CREATE_MODAL_DRAFT_KEY, createModalDraft] as const]) {
    const record = await migrateDraft(stored, storeLegacyImage);
    if (record) migrated.set(key, record);
  }
  return { drafts: joinNewWorkspaceDrafts(migrated), isCurrent: version === DRAFT_STORE_VERSION };
}

function parseJsonRecord(text: string | null): Record<string, unknown> {
  try {
    const value: unknown = JSON.parse(text ?? "{}");
    return isRecord(value) ? value : {};
  } catch {
    return {}; // There is nothing in it to lose.
  }
}

async function migrateDraft(stored: unknown, storeLegacyImage: StoreLegacyImage): Promise<DraftRecord | undefined> {
  // The text was once a field of the record itself.
  const input = StoredInputSchema.safeParse(isRecord(stored) && "input" in stored ? stored.input : stored).data;
  if (!input) return undefined;
  const images = await Promise.all(input.images.map((image) => migrateImage(image, storeLegacyImage)));
  const attachments = [...input.attachments.flatMap(migrateAttachment), ...images.flat()];
  return { input: { text: input.text, attachments }, ...StoredStampSchema.parse(stored) };
}

/** Reviews are no longer part of a draft, and so belong to what is left out here. */
function migrateAttachment(stored: unknown): UserComposerAttachment[] {
  const isPullRequest = isRecord(stored) && isRecord(stored.item) && stored.item.kind === "pr";
  const renamed = isPullRequest ? { ...stored, item: { ...(stored.item as object), kind: "change_request" } } : stored;
  const known = UserComposerAttachmentSchema.safeParse(renamed).data;
  return known ? [known] : [];
}

async function migrateImage(stored: unknown, storeLegacyImage: StoreLegacyImage): Promise<UserComposerAttachment[]> {
  // Without the address at which an earlier page showed it.
  const known = z.object(AttachmentMetadataSchema.shape).safeParse(stored).data;
  if (known) return [{ kind: "image", metadata: known }];
  const legacy = LegacyDraftImageSchema.safeParse(stored).data;
  if (!legacy) return [];
  try {
    return [{ kind: "image", metadata: await storeLegacyImage(legacy) }];
  } catch (error) {
    console.warn("[DraftStore] Failed to migrate legacy draft attachment", error);
    return [];
  }
}

/**
 * Earlier versions kept one draft for each place that a workspace was made from. Now a single screen serves all places,
 * and the latest of those drafts becomes its draft.
 */
function joinNewWorkspaceDrafts(drafts: Drafts): Drafts {
  const legacy = [...drafts].filter(([key]) => isLegacyNewWorkspaceDraftKey(key));
  if (legacy.length === 0) return drafts;
  const joined = new Map([...drafts].filter(([key]) => !isLegacyNewWorkspaceDraftKey(key)));
  const [latest] = legacy
    .flatMap(([, record]) => (toDraftInputIfReady(record) ? record : []))
    .toSorted((one, other) => other.updatedAt - one.updatedAt);
  if (!latest || joined.has(NEW_WORKSPACE_DRAFT_KEY)) return joined;
  // The screen's own picker places those anew.
  const attachments = latest.input.attachments.filter(({ kind }) => kind !== "github_pr");
  return joined.set(NEW_WORKSPACE_DRAFT_KEY, { ...latest, input: { ...latest.input, attachments } });
}

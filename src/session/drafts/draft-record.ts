import { dequal } from "dequal";
import type { UserComposerAttachment } from "../composer-attachment.ts";
import { joinTexts } from "./join-texts.ts";

/** What a composer holds before it is sent. White space alone counts too. */
export interface DraftInput {
  readonly text: string;
  readonly attachments: readonly UserComposerAttachment[];
}

export const DRAFT_LIFECYCLES = ["active", "abandoned", "sent"] as const;
export type DraftLifecycle = (typeof DRAFT_LIFECYCLES)[number];

export interface DraftRecord {
  readonly input: DraftInput;
  /** Only what is active is offered to a composer. The others stay for a while, so that other tabs learn of them. */
  readonly lifecycle: DraftLifecycle;
  /** In ms since the epoch. */
  readonly updatedAt: number;
  /** Counts the changes, from 1. */
  readonly version: number;
  /**
   * The ids of messages whose text has come back into this draft, latest last. If the device still has such a message
   * in a queue or as being sent, that record no longer counts.
   */
  readonly returned?: readonly string[] | undefined;
}

/** By the keys of `workspace-tabs/draft-keys.ts`. */
export type Drafts = ReadonlyMap<string, DraftRecord>;

export const EMPTY_DRAFT: DraftInput = { text: "", attachments: [] };
const FINALIZED_DRAFT_TTL_MS = 5 * 60_000;
/** By the time that so many have come back, the first is nowhere else any more. */
const MAX_RETURNED = 100;

export function toDraftInputIfReady(record: DraftRecord | undefined): DraftInput | undefined {
  return record?.lifecycle === "active" ? record.input : undefined;
}

export function createDraftRecord(
  previous: DraftRecord | undefined,
  input: DraftInput,
  lifecycle: DraftLifecycle = "active",
  returnedNow: readonly string[] = [],
): DraftRecord {
  const returned = [...(previous?.returned ?? []), ...returnedNow].slice(-MAX_RETURNED);
  return {
    ...(returned.length > 0 && { returned }),
    input,
    lifecycle,
    // A clock that was set back must not make this look older than what it replaces.
    updatedAt: Math.max(Date.now(), previous?.updatedAt ?? 0),
    version: (previous?.version ?? 0) + 1,
  };
}

/**
 * Gives back the same record when it has this text already. A draft that was sent or given up begins anew: its
 * attachments do not come back with the new text.
 */
export function editDraftRecordText(record: DraftRecord | undefined, text: string): DraftRecord {
  const input = toDraftInputIfReady(record);
  if (record && input?.text === text) return record;
  const attachments = input?.attachments ?? [];
  return createDraftRecord(record, { text, attachments }, text || attachments.length > 0 ? "active" : "abandoned");
}

/** Which of two tabs' records of a draft holds. */
export function isLaterDraft(record: DraftRecord, other: DraftRecord): boolean {
  return (record.updatedAt - other.updatedAt || record.version - other.version) > 0;
}

/**
 * Makes one draft of two that two tabs have made of the same one without knowing of each other: nothing that was typed or
 * attached in either gets lost, and what one of them has sent or taken away is gone.
 */
export function joinDraftChanges(before: DraftRecord | undefined, one: DraftRecord, other: DraftRecord): DraftRecord {
  const [earlier, later] = isLaterDraft(one, other) ? [other, one] : [one, other];
  const [old, first, second] = [before, earlier, later].map((record) => toDraftInputIfReady(record) ?? EMPTY_DRAFT) as [
    DraftInput,
    DraftInput,
    DraftInput,
  ];
  const isIn =
    ({ attachments }: DraftInput) =>
    (attachment: UserComposerAttachment) =>
      attachments.some((each) => dequal(each, attachment));
  const [wasThere, isInFirst, isInSecond] = [isIn(old), isIn(first), isIn(second)];
  const attachments = [
    ...second.attachments.filter((each) => isInFirst(each) || !wasThere(each)),
    ...first.attachments.filter((each) => !isInSecond(each) && !wasThere(each)),
  ];
  const text = joinTexts(old.text, first.text, second.text);
  const returned = earlier.returned?.filter((id) => !later.returned?.includes(id)) ?? [];
  if (text === second.text && dequal(attachments, second.attachments) && returned.length === 0) return later;
  const lifecycle = text || attachments.length > 0 ? "active" : "abandoned";
  return createDraftRecord(later, { text, attachments }, lifecycle, returned);
}

/** For so long other tabs can still learn from the device that a draft was finished. */
export function isRecentDraft({ updatedAt }: DraftRecord): boolean {
  return Date.now() - updatedAt < FINALIZED_DRAFT_TTL_MS;
}

/** The images that a composer may still show. */
export function collectActiveAttachmentIds(drafts: Drafts): string[] {
  return [...drafts.values()]
    .flatMap((record) => toDraftInputIfReady(record)?.attachments ?? [])
    .flatMap((attachment) => (attachment.kind === "image" ? attachment.metadata.id : []));
}

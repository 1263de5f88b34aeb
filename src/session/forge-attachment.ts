import type { ForgeSearchItem } from "../protocol/pull-request-messages.ts";
import type { ComposerAttachment, UserComposerAttachment } from "./composer-attachment.ts";

export type ForgeAttachment = Extract<
  ComposerAttachment,
  { kind: "forge_issue" | "forge_change_request" | "github_issue" | "github_pr" }
>;

const forgeKinds: ReadonlySet<string> = new Set<ForgeAttachment["kind"]>([
  "forge_issue",
  "forge_change_request",
  "github_issue",
  "github_pr",
]);

export function isForgeAttachment(attachment: ComposerAttachment): attachment is ForgeAttachment {
  return forgeKinds.has(attachment.kind);
}

/** An issue and a change request may well have the same number. Which forge they are from makes no difference. */
export function getForgeItemKey({ kind, number }: Pick<ForgeSearchItem, "kind" | "number">): string {
  return `${kind}:${number}`;
}

export function buildForgeAttachment(item: ForgeSearchItem): ForgeAttachment {
  return item.kind === "change_request" ? { kind: "forge_change_request", item } : { kind: "forge_issue", item };
}

function findForgeAttachments(attachments: readonly ComposerAttachment[], item: ForgeSearchItem): ForgeAttachment[] {
  const key = getForgeItemKey(item);
  return attachments.filter(isForgeAttachment).filter((attachment) => getForgeItemKey(attachment.item) === key);
}

export function isAttachmentSelectedForForgeItem(
  attachments: readonly ComposerAttachment[],
  item: ForgeSearchItem,
): boolean {
  return findForgeAttachments(attachments, item).length > 0;
}

/** Takes the item out, or puts it in. */
export function toggleForgeAttachment(
  attachments: readonly UserComposerAttachment[],
  item: ForgeSearchItem,
): UserComposerAttachment[] {
  const selected = new Set<UserComposerAttachment>(findForgeAttachments(attachments, item));
  if (selected.size === 0) return [...attachments, buildForgeAttachment(item)];
  return attachments.filter((attachment) => !selected.has(attachment));
}

/** What a person takes out must not attach itself again, as long as the text still speaks of it. */
export function toggleForgeAttachmentFromPicker({
  current,
  item,
  markForgeAttachmentRemoved,
}: {
  current: readonly UserComposerAttachment[];
  item: ForgeSearchItem;
  markForgeAttachmentRemoved: (attachment: ForgeAttachment) => void;
}): UserComposerAttachment[] {
  const [selected] = findForgeAttachments(current, item);
  if (selected) markForgeAttachmentRemoved(selected);
  return toggleForgeAttachment(current, item);
}

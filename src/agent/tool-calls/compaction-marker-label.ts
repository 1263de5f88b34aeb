import { i18n } from "@/i18n/i18n";
import type { CompactionItem } from "@/session/timeline/stream-item";

/** What the line says that stands where an agent's context was compacted, in the language of the moment. */
export function getCompactionMarkerLabel({
  status,
  trigger,
  preTokens,
}: Pick<CompactionItem, "status" | "trigger" | "preTokens">): string {
  if (status === "loading") return i18n.t("message.compaction.loading");
  if (trigger) return i18n.t(`message.compaction.${trigger}`);
  if (preTokens) return i18n.t("message.compaction.withTokens", { tokens: Math.round(preTokens / 1000) });
  return i18n.t("message.compaction.completed");
}

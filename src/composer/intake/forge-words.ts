/*
 * Names an item in its forge's terms: a change request takes that forge's abbreviation and prefix,
 * while an issue is "Issue" everywhere and differs only in its prefix.
 */
import { getForgePresentation } from "@/git/forge/forge-presentation";
import { normalizeForge } from "@/protocol/forge";
import type { ForgeSearchItem } from "@/protocol/pull-request-messages";

/** "PR", "#12" */
export function nameForgeItem({ kind, forge, number }: Pick<ForgeSearchItem, "kind" | "forge" | "number">) {
  const { changeRequestAbbrev, numberPrefix, issueNumberPrefix } = getForgePresentation(normalizeForge(forge));
  return kind === "change_request"
    ? { kind: changeRequestAbbrev, number: numberPrefix + number }
    : { kind: "Issue", number: issueNumberPrefix + number };
}

import { normalizeForge } from "@/protocol/forge";
import type { ForgeSearchItem } from "@/protocol/pull-request-messages";

interface ForgeWords {
  changeRequest: string;
  /** Before the number of a change request. That of an issue has the same everywhere. */
  prefix: string;
  /** Chooses among the texts that name change requests. */
  context: "mr" | undefined;
}

const merge: ForgeWords = { changeRequest: "MR", prefix: "!", context: "mr" };
const pull: ForgeWords = { changeRequest: "PR", prefix: "#", context: undefined };

/** What a forge calls its change requests. */
export function getForgeWords(forge: string | null | undefined): ForgeWords {
  return normalizeForge(forge) === "gitlab" ? merge : pull;
}

/** "PR", "#12" */
export function nameForgeItem({ kind, forge, number }: Pick<ForgeSearchItem, "kind" | "forge" | "number">) {
  const { changeRequest, prefix } = getForgeWords(forge);
  return kind === "change_request"
    ? { kind: changeRequest, number: prefix + number }
    : { kind: "Issue", number: `#${number}` };
}

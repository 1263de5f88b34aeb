import { isRecord } from "@/base/is-record";
import type { AgentPermissionResponse } from "@/protocol/agent-permissions";
import { flushDraftPersistStorage } from "@/session/drafts/draft-store";
import { returnToDraft } from "@/session/drafts/return-to-draft";
import { buildDraftStoreKey } from "@/session/workspace-tabs/draft-keys";
import { getFilledFormsStore } from "./filled-forms-store";

interface Form {
  serverId: string;
  agentId: string;
  /** Of the request. */
  key: string;
  /** What the agent was answered, where that is known. */
  decided?: AgentPermissionResponse | undefined;
}

/**
 * For a form that nobody waits for any more: what was typed in it and not told to the agent goes on in its message field.
 * Gives whether there is anything.
 */
export async function returnTypedAnswer({ serverId, agentId, key, decided }: Form): Promise<boolean> {
  const { forms, forget, setSettling } = getFilledFormsStore().getState();
  const told = decided ? readAnswers(decided) : [];
  const isUntold = (text: string) => text.trim() !== "" && !told.some((answer) => answer.includes(text));
  const texts = Object.values(forms[key]?.texts ?? {}).filter(isUntold);
  setSettling(key, true);
  if (texts.length > 0) {
    await returnToDraft(buildDraftStoreKey({ serverId, agentId }), { text: texts.join("\n"), attachments: [] });
    // Should the app end now, the text is in one of the two places.
    await flushDraftPersistStorage();
  }
  forget(key);
  return texts.length > 0;
}

/** Another tab may have sent the very same form. */
function readAnswers(decided: AgentPermissionResponse): string[] {
  if (decided.behavior === "deny") return [decided.message ?? ""];
  const answers = decided.updatedInput?.["answers"];
  return isRecord(answers) ? Object.values(answers).filter((answer) => typeof answer === "string") : [];
}

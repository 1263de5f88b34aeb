import { useTranslation } from "react-i18next";
import type { AgentPermissionResponse } from "@/protocol/agent-permissions";
import { useToast } from "@/ui/overlays/toast";
import { findArrived } from "./answers-in-doubt";

/** Gives what tells a person that the agent was told something else than their last answer to the request with this key. */
export function useDecisionNotice(): (key: string, decided: AgentPermissionResponse) => void {
  const { t } = useTranslation();
  const toast = useToast();
  return (key, decided) => {
    const answer = findArrived(key, decided);
    if (answer === undefined) toast.show(t("agentStream.permission.answeredElsewhere"));
    else toast.error(t("agentStream.permission.answeredBefore", { answer }));
  };
}

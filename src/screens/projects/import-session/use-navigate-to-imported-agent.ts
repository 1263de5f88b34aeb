/*
 * Opens the imported agent's folder as a project on the host and then goes to the agent's page. An
 * error in the result and a thrown one both end in the same toast.
 */
import { router } from "expo-router";
import { useTranslation } from "react-i18next";
import { toErrorMessage } from "@/base/error-message";
import { useOpenProject } from "@/host-runtime/projects/use-open-project";
import { buildHostAgentDetailRoute } from "@/navigation/host-routes";
import type { AgentSnapshotPayload } from "@/protocol/agent-records";
import { useToast } from "@/ui/overlays/toast";

/** Goes to an agent whose session was imported outside of the workspace on screen, and adds its folder to the projects. */
export function useNavigateToImportedAgent(serverId: string | null | undefined) {
  const { t } = useTranslation();
  const toast = useToast();
  const openProject = useOpenProject(serverId);
  const host = serverId?.trim();
  return async ({ id, cwd }: Pick<AgentSnapshotPayload, "id" | "cwd">): Promise<void> => {
    // Without a host, or with an id of blanks, the call does nothing and shows nothing.
    if (!host) return;
    let reason;
    try {
      const result = await openProject(cwd);
      // The route is pushed only once the project is open, and returning here skips the toast
      // below.
      if (result.ok) return router.push(buildHostAgentDetailRoute(host, id));
      reason = result.error ?? t("workspace.terminal.hostDisconnected");
    } catch (error) {
      reason = toErrorMessage(error);
    }
    toast.error(t("importSession.status.projectNotOpened", { reason }));
  };
}

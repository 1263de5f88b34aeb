import type { TFunction } from "i18next";
import { toErrorMessage } from "@/base/error-message";
import { copyText } from "@/device/clipboard";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { planTimelineTailFetch } from "@/session/timeline/timeline-fetch-plans";
import { findAgent } from "@/session/session-selectors";
import { sessionStore } from "@/session/session-store";
import type { ToastApi } from "@/ui/overlays/toast-host";
import { buildProviderCommand } from "./build-provider-command";

interface Deps {
  serverId: string;
  t: TFunction;
  toast: ToastApi;
}

/** What goes from a tab to the clipboard, and an agent that begins anew. */
export function createCopyActions({ serverId, t, toast }: Deps) {
  async function copy(text: string | null | undefined, label: string, unavailable?: string): Promise<void> {
    if (!text) {
      if (unavailable) toast.error(unavailable);
      return;
    }
    await copyText(text).then(
      () => toast.copied(label),
      () => toast.error(t("workspace.tabs.toasts.copyFailed")),
    );
  }
  const getSession = () => sessionStore.getState().sessions.get(serverId);

  return {
    copyAgentId: (id: string) => copy(id, t("workspace.tabs.toasts.agentIdCopiedLabel")),
    copyTerminalId: (id: string) => copy(id, t("workspace.tabs.toasts.terminalIdCopiedLabel")),
    copyFilePath: (path: string) => copy(path, t("workspace.tabs.toasts.filePathCopiedLabel")),
    copyWorkspacePath: (path: string | null) =>
      copy(
        path,
        t("workspace.header.toasts.workspacePathCopiedLabel"),
        t("workspace.header.toasts.workspacePathUnavailable"),
      ),
    copyBranchName: (name: string | null) =>
      copy(
        name,
        t("workspace.header.toasts.branchNameCopiedLabel"),
        t("workspace.header.toasts.branchNameUnavailable"),
      ),
    async copyResumeCommand(agentId: string): Promise<void> {
      const agent = findAgent(getSession(), agentId);
      const sessionId = agent?.runtimeInfo?.sessionId ?? agent?.persistence?.sessionId;
      if (!agent || !sessionId) return toast.error(t("workspace.tabs.toasts.resumeIdUnavailable"));
      await copy(
        buildProviderCommand(agent.provider, sessionId),
        t("workspace.tabs.toasts.resumeCommandCopiedLabel"),
        t("workspace.tabs.toasts.resumeCommandUnavailable"),
      );
    },
    async reloadAgent(agentId: string): Promise<void> {
      const client = getSession()?.client;
      if (!client?.isConnected) return toast.error(t("workspace.terminal.hostDisconnected"));
      toast.show(t("workspace.tabs.toasts.reloadingAgent"), { durationMs: null });
      try {
        await client.refreshAgent(agentId);
        await getHostRuntimeStore().fetchAgentTimeline(serverId, agentId, planTimelineTailFetch());
        toast.show(t("workspace.tabs.toasts.reloadedAgent"), { variant: "success" });
      } catch (error) {
        toast.error(toErrorMessage(error) || t("workspace.tabs.toasts.failedToReloadAgent"));
      }
    },
  };
}

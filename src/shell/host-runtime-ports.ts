import { queryClient } from "@/base/query-client";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { mountServerDataPushRouter } from "@/replica/server-data/push-router";
import { dispatchComposerAgentMessage } from "@/session/sending/send-message";

/** Makes the store of the hosts with what only higher floors have. Comes before whoever else asks for it. */
export function createHostRuntimeStore(): void {
  getHostRuntimeStore({
    ports: {
      mountClientHandlers: ({ client, host: { serverId } }) =>
        mountServerDataPushRouter({
          client,
          queryClient,
          serverId,
          fetchProvidersSnapshot: async ({ cwd, snapshot }) =>
            snapshot ?? client.getProvidersSnapshot(cwd === null ? {} : { cwd }),
        }),
      sendMessage: (message) => dispatchComposerAgentMessage({ ...message, encodeImages: async () => undefined }),
    },
  });
}

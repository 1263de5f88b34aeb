import { isDesktopShellRuntime } from "@/device/desktop-bridge";
import { useLocalDaemonServerId } from "@/host-runtime/desktop-daemon/use-local-daemon-server-id";
import { useHostRuntimeConnectionStatuses } from "@/host-runtime/use-host-runtime";
import { nameHost } from "@/host-runtime/hosts/host-names";
import { useHosts } from "@/host-runtime/use-hosts";
import { useHostFeatureMap } from "@/session/host-features";
import { useStableValue } from "@/ui/use-stable-value";
import type { AddProjectHost } from "./add-project-host";

/** The hosts that are online, and what each can do. The same list until that changes. */
export function useAddProjectHosts(): readonly AddProjectHost[] {
  const hosts = useHosts();
  const serverIds = hosts.map(({ serverId }) => serverId);
  const statuses = useHostRuntimeConnectionStatuses(serverIds);
  const localServerId = useLocalDaemonServerId();
  const adds = useHostFeatureMap(serverIds, "projectAdd");
  const knowsProjects = useHostFeatureMap(serverIds, "stableProjectIdentity");
  const clones = useHostFeatureMap(serverIds, "projectGithubClone");
  const searches = useHostFeatureMap(serverIds, "workspaceGithubRepositorySearch");
  const creates = useHostFeatureMap(serverIds, "projectCreateDirectory");
  return useStableValue(
    hosts
      .filter(({ serverId }) => statuses.get(serverId) === "online")
      .map(({ serverId }) => {
        const canAddProject = adds.get(serverId) === true && knowsProjects.get(serverId) === true;
        return {
          serverId,
          label: nameHost(hosts, serverId),
          canAddProject,
          canBrowse: canAddProject && isDesktopShellRuntime() && serverId === localServerId,
          canCloneGithubRepositories: clones.get(serverId) === true,
          canSearchGithubRepositories: searches.get(serverId) === true,
          canCreateDirectory: creates.get(serverId) === true,
        };
      }),
  );
}

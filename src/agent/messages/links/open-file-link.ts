import type { QueryClient } from "@tanstack/react-query";
import { toErrorMessage } from "@/base/error-message";
import { asError, DaemonConnectionError } from "@/client/errors";
import { openExternalUrl } from "@/device/open-external-url";
import type { ToastApi } from "@/ui/overlays/toast-host";
import type { AssistantFileLinkTarget } from "./file-link-grammar";
import {
  classifyForResolution,
  fetchDaemonResolution,
  type AssistantFileLinkResolution,
  type AssistantLinkSource,
  type GetDirectorySuggestions,
} from "./resolve-file-link";

/** Where a file opens: in the workspace's preferred place, or where the workspace's file opener says it can. */
export type OpenFileDisposition = "preferred" | (string & {});

export interface AssistantFileLinkResolverConfig {
  /** Empty for a view without a host. */
  serverId: string;
  /** The agent's working directory; empty while it is unknown. */
  workspaceRoot: string;
  onOpenWorkspaceFile?: (target: AssistantFileLinkTarget, disposition: OpenFileDisposition) => void;
  toast?: ToastApi;
}

export interface AssistantFileLinkResolver {
  /** What the view around the link says now. */
  configRef: { readonly current: AssistantFileLinkResolverConfig };
  getDirectorySuggestions: GetDirectorySuggestions;
}

export function assistantFileLinkQueryKey(
  serverId: string | null,
  workspaceRoot: string | null,
  ambiguousQuery: string,
) {
  return ["assistantFileLink", serverId, workspaceRoot, ambiguousQuery] as const;
}

interface LinkPlace {
  resolution: AssistantFileLinkResolution;
  serverId: string;
  workspaceRoot: string;
  getDirectorySuggestions: GetDirectorySuggestions;
}

/** Hover and press share one answer, and one request under way; an answer holds for as long as the app runs. */
export function fileLinkLookupQuery({ resolution, serverId, workspaceRoot, getDirectorySuggestions }: LinkPlace) {
  const isLookup = resolution.kind === "needsLookup";
  return {
    queryKey: isLookup
      ? assistantFileLinkQueryKey(serverId, workspaceRoot, resolution.ambiguousQuery)
      : assistantFileLinkQueryKey(null, null, ""),
    queryFn: async () => {
      if (!isLookup) throw new Error("Assistant file link lookup requested for a sync link.");
      return fetchDaemonResolution({ ...resolution, workspaceRoot, getDirectorySuggestions });
    },
    retry: false,
    staleTime: Infinity,
    gcTime: Infinity,
  };
}

/** The answer may have been asked for by another link, to other lines of the same file. */
export function withFoundPath(
  target: AssistantFileLinkTarget,
  found: AssistantFileLinkTarget,
): AssistantFileLinkTarget {
  return { ...target, path: found.path };
}

interface Opening {
  source: AssistantLinkSource;
  disposition: OpenFileDisposition;
  context: AssistantFileLinkResolver;
  queryClient: QueryClient;
  formatNoFileFoundMessage: (token: string) => string;
}

interface Captured {
  capturedServerId: string;
  capturedWorkspaceRoot: string;
  context: AssistantFileLinkResolver;
}

interface Dispatch extends Captured {
  resolution: AssistantFileLinkResolution;
  disposition: OpenFileDisposition;
}

/** The view's configuration; null once it shows another host or folder than at the press. */
function getCapturedConfig({ context, capturedServerId, capturedWorkspaceRoot }: Captured) {
  const config = context.configRef.current;
  return config.serverId === capturedServerId && config.workspaceRoot === capturedWorkspaceRoot ? config : null;
}

export async function dispatchResolvedLink(dispatch: Dispatch): Promise<void> {
  const { resolution, disposition } = dispatch;
  const config = getCapturedConfig(dispatch);
  if (!config || resolution.kind !== "resolved") return;
  const { value } = resolution;
  if (value.kind === "file") config.onOpenWorkspaceFile?.(value.target, disposition);
  if (value.kind === "external") await openExternalUrl(value.url);
}

async function open({ source, disposition, context, queryClient, formatNoFileFoundMessage }: Opening): Promise<void> {
  const { serverId, workspaceRoot } = context.configRef.current;
  const resolution = classifyForResolution(source, { workspaceRoot });
  const captured = { disposition, context, capturedServerId: serverId, capturedWorkspaceRoot: workspaceRoot };
  if (resolution.kind === "resolved") return dispatchResolvedLink({ ...captured, resolution });
  const { getDirectorySuggestions } = context;
  const query = fileLinkLookupQuery({ resolution, serverId, workspaceRoot, getDirectorySuggestions });
  const found = await queryClient.fetchQuery(query).catch(asError);
  if (!(found instanceof Error)) {
    const value = { kind: "file", target: withFoundPath(resolution.target, found) } as const;
    return dispatchResolvedLink({ ...captured, resolution: { kind: "resolved", value } });
  }
  const isCutOff = found instanceof DaemonConnectionError;
  const message = isCutOff ? toErrorMessage(found) : formatNoFileFoundMessage(resolution.token);
  getCapturedConfig(captured)?.toast?.show(message, {
    variant: "error",
    testID: "assistant-file-link-not-found-toast",
  });
}

/** Opens what the link names; a file that only the host can find opens once it has answered. */
export function openAssistantFileLink(opening: Opening): void {
  open(opening).catch((error: unknown) => console.error("[AssistantFileLink]", error));
}

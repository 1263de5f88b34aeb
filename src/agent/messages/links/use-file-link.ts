import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useMemo } from "react";
import { useTranslation } from "react-i18next";
import { useStableEvent } from "@/ui/use-stable-event";
import { useAssistantFileLinkResolverContext } from "./file-link-resolver";
import type { AssistantFileLinkTarget } from "./file-link-grammar";
import { fileLinkLookupQuery, openAssistantFileLink, withFoundPath, type OpenFileDisposition } from "./open-file-link";
import { classifyForResolution, type AssistantLinkSource } from "./resolve-file-link";

function useOpenFileLink() {
  const { t } = useTranslation();
  const context = useAssistantFileLinkResolverContext();
  const queryClient = useQueryClient();
  return useStableEvent((source: AssistantLinkSource, disposition: OpenFileDisposition) => {
    const formatNoFileFoundMessage = (token: string) => t("common.errors.noFileFound", { token });
    openAssistantFileLink({ source, disposition, context, queryClient, formatNoFileFoundMessage });
  });
}

/** One object for as long as its fields stay the same. */
function useStableSource(source: AssistantLinkSource): AssistantLinkSource {
  const { href, text, title, markup, sourceInfo, sourceType } = source;
  return useMemo(
    () => ({ href, text, title, markup, sourceInfo, sourceType }),
    [href, text, title, markup, sourceInfo, sourceType],
  );
}

/** Drawing a link asks the host nothing; a pointer over it does, so that a press can open at once. */
export function useFileLink(linkSource: AssistantLinkSource) {
  const source = useStableSource(linkSource);
  const { serverId, workspaceRoot, getDirectorySuggestions } = useAssistantFileLinkResolverContext();
  const queryClient = useQueryClient();
  const open = useOpenFileLink();
  const resolution = useMemo(() => classifyForResolution(source, { workspaceRoot }), [source, workspaceRoot]);
  const query = fileLinkLookupQuery({ resolution, serverId, workspaceRoot, getDirectorySuggestions });
  const { data: found } = useQuery({ ...query, enabled: false });
  const onHoverIn = useStableEvent(() => {
    if (resolution.kind === "needsLookup") void queryClient.prefetchQuery(query);
  });
  const onPress = useStableEvent(() => open(source, "preferred"));
  let target: AssistantFileLinkTarget | undefined;
  if (resolution.kind === "needsLookup") target = found && withFoundPath(resolution.target, found);
  else if (resolution.value.kind === "file") ({ target } = resolution.value);
  return { target, onHoverIn, onPress, open };
}

/** What a link opens; a file that only the host can find counts as one. */
function kindOf(source: AssistantLinkSource, workspaceRoot: string): "file" | "external" | "ignored" {
  const resolution = classifyForResolution(source, { workspaceRoot });
  return resolution.kind === "needsLookup" ? "file" : resolution.value.kind;
}

/** What to do with links that have no component of their own. The same actions for as long as the folder is the same. */
export function useAssistantFileLinkActions() {
  const { workspaceRoot } = useAssistantFileLinkResolverContext();
  const open = useOpenFileLink();
  return useMemo(
    () => ({
      open,
      canOpen: (source: AssistantLinkSource) => kindOf(source, workspaceRoot) !== "ignored",
      canResolveFile: (source: AssistantLinkSource) => kindOf(source, workspaceRoot) === "file",
    }),
    [open, workspaceRoot],
  );
}

export type AssistantFileLinkActions = ReturnType<typeof useAssistantFileLinkActions>;

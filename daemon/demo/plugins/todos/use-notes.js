import { useRpc, useWorkspace } from "@ravaviva/plugin/client";
import { keepPreviousData, useQuery } from "@tanstack/react-query";
import { describePlace, findNotes } from "./shared.js";

/** The notes of a workspace, looked for anew whenever its files have changed. */
export function useNotes(workspaceId) {
  const find = useRpc(findNotes);
  const changes = useWorkspace(workspaceId)?.diffStat;
  return useQuery({
    queryKey: ["notes", workspaceId, changes?.additions, changes?.deletions],
    queryFn: async () => (await find({ workspaceId })).notes,
    placeholderData: keepPreviousData,
  });
}

export const describeTask = (note) => `Please see to this note in ${describePlace(note)}: ${note.text}`;

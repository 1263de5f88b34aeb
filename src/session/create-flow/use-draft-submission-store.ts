/*
 * Reads a slice of the app's one draft-submission store through `useStoreWhileActive`; callers
 * cannot pass a comparison.
 */
import { useStoreWhileActive } from "@/device/panel-activity";
import { workspaceDraftSubmissions, type WorkspaceDraftSubmissionStore } from "./draft-submission-store";

export function useWorkspaceDraftSubmissionStore<Slice>(
  select: (state: WorkspaceDraftSubmissionStore) => Slice,
): Slice {
  return useStoreWhileActive(workspaceDraftSubmissions, select);
}

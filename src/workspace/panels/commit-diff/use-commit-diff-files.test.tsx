import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { renderHook } from "@testing-library/react";
import { expect, test } from "vitest";
import { checkoutCommitFileDiffQueryKey, checkoutCommitsQueryKey } from "@/replica/server-data/query-keys";
import { sessionStore } from "@/session/session-store";
import { useCommitDiffFiles } from "./use-commit-diff-files";

const [serverId, cwd, sha] = ["h", "/repo", "abc"];

test("while the host is away, a commit whose files are not known yet does not count as empty", () => {
  const { initializeSession, updateSessionServerInfo } = sessionStore.getState();
  initializeSession(serverId, null);
  updateSessionServerInfo(serverId, { serverId, features: { commitsList: true, commitBaseClassification: true } });
  const queryClient = new QueryClient();
  const files = [{ path: "a.ts", additions: 1, deletions: 0, status: "added" }];
  queryClient.setQueryData(checkoutCommitsQueryKey(serverId, cwd), { baseRef: null, commits: [{ sha, files }] });
  const wrapper = ({ children }: { children: React.ReactNode }) => (
    <QueryClientProvider client={queryClient}>{children}</QueryClientProvider>
  );
  const read = () => renderHook(() => useCommitDiffFiles({ serverId, cwd, sha }), { wrapper }).result.current;
  expect(read()).toMatchObject({ files: [], isLoading: true, error: null });
  queryClient.setQueryData(checkoutCommitFileDiffQueryKey(serverId, cwd, sha, "a.ts"), { file: null });
  expect(read()).toMatchObject({ files: [{ path: "a.ts", isNew: true, status: "binary" }], isLoading: false });
});

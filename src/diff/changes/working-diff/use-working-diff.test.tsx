import { QueryClient } from "@tanstack/react-query";
import { act, renderHook } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import type { CheckoutDiffFile } from "@/protocol/checkout-records";
import { buildNumberedDiffHunks } from "@/protocol/numbered-diff-rows";
import { checkoutDiffQueryKey, checkoutStatusQueryKey } from "@/replica/server-data/query-keys";
import { FakeApp } from "../../../../tests/fakes/app";
import { toHeadTarget } from "../../reviews/head-target";
import { useWorkingDiff } from "./use-working-diff";

vi.mock("@/host-runtime/use-host-runtime", () => ({ useHostRuntimeIsConnected: () => true }));

const lines = ["}", "  return total;", "}"].map((content) => ({ type: "add" as const, content }));
const file: CheckoutDiffFile = {
  path: "a.ts",
  isNew: false,
  isDeleted: false,
  additions: 3,
  deletions: 0,
  hunks: [{ oldStart: 9, oldCount: 0, newStart: 10, newCount: 3, lines }],
};
const checkout = { serverId: "s", cwd: "/w" };

test("a diff and its comments are there again after the host could not tell them", async () => {
  const queryClient = new QueryClient({ defaultOptions: { queries: { retry: false } } });
  const statusKey = checkoutStatusQueryKey("s", "/w");
  const tell = (diff: object) =>
    act(async () => {
      const key = checkoutDiffQueryKey("s", "/w", "uncommitted", undefined, false);
      queryClient.setQueryData(key, { cwd: "/w", files: [], error: null, ...diff });
    });
  queryClient.setQueryData(statusKey, { cwd: "/w", isGit: true, isDirty: true, error: null });
  const view = { ignoreWhitespace: false, layout: "unified", showsLines: true, focus: null, enabled: true } as const;
  const { result } = renderHook(() => useWorkingDiff({ ...checkout, ...view }), {
    wrapper: ({ children }) => <FakeApp queryClient={queryClient}>{children}</FakeApp>,
  });
  await tell({ files: [file] });
  const { unifiedCell } = buildNumberedDiffHunks(file)[0]!.lines[0]!;
  act(() => result.current.reviewActions.onStartComment(unifiedCell!));
  act(() => result.current.reviewActions.onSaveEditor("Why?"));

  // No client answers.
  await act(() => queryClient.refetchQueries({ queryKey: statusKey }));
  expect(queryClient.getQueryState(statusKey)?.status).toBe("error");
  expect(result.current).toMatchObject({ statusErrorMessage: null, files: [file] });

  const standAt = (...keys: string[]) =>
    vi.waitFor(() => expect([...result.current.reviewActions.commentsByTarget.keys()]).toEqual(keys));
  for (const unreadable of [{ diffTooLarge: true }, { error: { code: "UNKNOWN", message: "No." } }]) {
    await tell(unreadable);
    await standAt(toHeadTarget().key);
    await tell({ files: [file] });
    await standAt(unifiedCell!.key);
  }
});

import { QueryClient } from "@tanstack/react-query";
import { act, renderHook } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import type { CheckoutDiffFile } from "@/protocol/checkout-records";
import { buildNumberedDiffHunks } from "@/protocol/numbered-diff-rows";
import { checkoutDiffQueryKey, checkoutStatusQueryKey } from "@/replica/server-data/query-keys";
import { FakeApp } from "../../../../tests/fakes/app";
import { toCommentedLine } from "@/session/reviews/find-commented-line";
import { buildReviewDraftKey } from "@/session/reviews/review-draft-key";
import { getReviewDraftStore } from "@/session/reviews/review-draft-store";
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
const view = { ignoreWhitespace: false, layout: "unified", showsLines: true, focus: null, enabled: true } as const;

/** A host that tells what it is told to, and the views of one of its checkouts. */
function playHost(place = checkout) {
  const queryClient = new QueryClient({ defaultOptions: { queries: { retry: false } } });
  const { serverId, cwd } = place;
  const tell = (key: readonly unknown[], answer: object) =>
    act(async () => {
      queryClient.setQueryData(key, { cwd, error: null, ...answer });
      // The cache tells its observers in the next turn.
      await new Promise((resolve) => setTimeout(resolve));
    });
  return {
    tellStatus: (isDirty: boolean) => tell(checkoutStatusQueryKey(serverId, cwd), { isGit: true, isDirty }),
    tellDiff: (mode: "uncommitted" | "base", files: CheckoutDiffFile[]) =>
      tell(checkoutDiffQueryKey(serverId, cwd, mode, undefined, false), { files }),
    openView: (showsLines = true) =>
      renderHook(() => useWorkingDiff({ ...place, ...view, showsLines }), {
        wrapper: ({ children }) => <FakeApp queryClient={queryClient}>{children}</FakeApp>,
      }),
  };
}

test("all views of a workspace show one comparison, whichever of them a comment is written in", async () => {
  const { tellStatus, tellDiff, openView } = playHost({ serverId: "s", cwd: "/shared" });
  await tellStatus(false);
  await tellDiff("base", [file]);
  const [diff, list] = [openView(), openView(false)];
  const readModes = () => [diff, list].map(({ result }) => result.current.diffMode);
  const { unifiedCell } = buildNumberedDiffHunks(file)[0]!.lines[0]!;
  act(() => diff.result.current.reviewActions.onStartComment(unifiedCell!));
  act(() => diff.result.current.reviewActions.unsaved!.setText("Wh"));
  await tellStatus(true);
  await tellDiff("uncommitted", [{ ...file, path: "b.ts" }]);
  expect(readModes()).toEqual(["base", "base"]);
  const late = openView(false);
  expect(late.result.current.diffMode).toBe("base");
  act(() => diff.result.current.reviewActions.onCancelEditor());
  expect([...readModes(), late.result.current.diffMode]).toEqual(["uncommitted", "uncommitted", "uncommitted"]);
});

test("who comes back finds the committed lines that they have commented on, though an agent writes elsewhere", async () => {
  const place = { serverId: "s", cwd: "/back" };
  const { tellStatus, tellDiff, openView } = playHost(place);
  const other = { ...file, path: "b.ts" };
  const compared = { ...place, mode: "base", ignoreWhitespace: false } as const;
  const line = toCommentedLine([file], buildNumberedDiffHunks(file)[0]!.lines[0]!.newCell!);
  const { addComment } = getReviewDraftStore().getState();
  addComment({ key: buildReviewDraftKey(compared), comment: { ...line, body: "Why?" } });
  await tellStatus(true);
  const { result } = openView();
  await tellDiff("uncommitted", [other]);
  await tellDiff("base", [file, other]);
  expect(result.current).toMatchObject({ diffMode: "base", reviewAttachment: { commentCount: 1 } });
});

test("a diff and its comments are there again after the host could not tell them", async () => {
  const queryClient = new QueryClient({ defaultOptions: { queries: { retry: false } } });
  const statusKey = checkoutStatusQueryKey("s", "/w");
  const tell = (diff: object) =>
    act(async () => {
      const key = checkoutDiffQueryKey("s", "/w", "uncommitted", undefined, false);
      queryClient.setQueryData(key, { cwd: "/w", files: [], error: null, ...diff });
    });
  queryClient.setQueryData(statusKey, { cwd: "/w", isGit: true, isDirty: true, error: null });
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

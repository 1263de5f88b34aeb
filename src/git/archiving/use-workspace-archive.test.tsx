import { act, renderHook } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { confirmDialog } from "@/device/confirm-dialog";
import { FakeApp } from "../../../tests/fakes/app";
import { useWorkspaceArchive } from "./use-workspace-archive";

vi.mock("@/device/confirm-dialog", () => ({ confirmDialog: vi.fn<() => Promise<boolean>>() }));

test("whoever presses twice is asked once, and again after a no", async () => {
  const { promise, resolve } = Promise.withResolvers<boolean>();
  const ask = vi.mocked(confirmDialog).mockReturnValue(promise);
  const risk = { isDirty: true, aheadOfOrigin: 0, diffStat: null };
  const workspace = { serverId: "h", workspaceId: "w", workspaceKind: "worktree" as const, name: "w", ...risk };
  const onArchiveStarted = vi.fn<() => void>();
  const { result } = renderHook(() => useWorkspaceArchive({ ...workspace, onArchiveStarted }), { wrapper: FakeApp });
  result.current.archive();
  result.current.archive();
  expect(ask).toHaveBeenCalledOnce();
  await act(async () => resolve(false));
  result.current.archive();
  expect(ask).toHaveBeenCalledTimes(2);
  expect(onArchiveStarted).not.toHaveBeenCalled();
});

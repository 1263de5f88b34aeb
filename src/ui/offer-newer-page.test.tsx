/*
 * Checks when offerNewerPage asks and when it reloads, with the dialog, the network and the reload
 * replaced by mocks. The second test reaches it through fetchAtLast, whose repeated failures must
 * lead to one question.
 */
import { expect, test, vi } from "vitest";
import { confirmDialog } from "@/device/confirm-dialog";
import { fetchAtLast } from "./fetch-at-last";
import { offerNewerPage } from "./offer-newer-page";

vi.mock("@/device/confirm-dialog", () => ({ confirmDialog: vi.fn<() => Promise<boolean>>() }));

test("only where the host serves another page is it offered, once for all pieces, and loaded only on a yes", async () => {
  document.head.innerHTML = '<script defer src="/main-1.js" type="text"></script>';
  const reload = vi.spyOn(window.location, "reload").mockImplementation(() => {});
  const ask = vi.mocked(confirmDialog);
  const counts: number[][] = [];
  for (const [served, answer] of [[null], ["/main-1.js"], ["/main-2.js", false], ["/main-2.js", true]] as const) {
    vi.stubGlobal("fetch", async () => {
      if (served === null) throw new TypeError("Failed to fetch");
      return new Response(`<script src="${served}" defer>`);
    });
    ask.mockResolvedValue(answer ?? true);
    // The second call comes while the first is pending and shares its promise. Once that settles,
    // the next round can ask again.
    await Promise.all([offerNewerPage(), offerNewerPage()]);
    // The mocks are not cleared between rounds, so these counts add up: the last row holds two
    // questions and one reload in all.
    counts.push([ask.mock.calls.length, reload.mock.calls.length]);
  }
  expect(counts).toEqual([
    [0, 0],
    [0, 0],
    [1, 0],
    [2, 1],
  ]);
});

test("whoever stays is not asked again for the same piece, which may still come", async () => {
  vi.useFakeTimers();
  const ask = vi.mocked(confirmDialog).mockClear().mockResolvedValue(false);
  let tries = 0;
  const code = fetchAtLast(async () => {
    tries += 1;
    // Three tries fail and the fourth succeeds, yet only one question is expected.
    if (tries < 4) throw new Error("Not found");
    return "code";
  });
  await vi.runAllTimersAsync();
  expect(await code).toBe("code");
  expect(ask).toHaveBeenCalledOnce();
  vi.useRealTimers();
});
